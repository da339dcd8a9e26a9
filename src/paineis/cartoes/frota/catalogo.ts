/*
 * Registers the fleet cards under the 'frota' area, pairing the texts that describe them with a
 * dynamic import of the component.
 */
import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

/**
 * The ids are also keys of LEITURAS_DOS_CARTOES, so renaming one means changing both. The second
 * argument of tela repeats the component's export name.
 */
export const cartoesDeFrota = cartoesDaArea('frota', [
  {
    id: 'frota-agora',
    titulo: 'Frota agora',
    oQueResponde: 'Quantos carros estão na rua, livres e parados?',
    formato: 'grafico',
    cartao: tela(() => import('./CartaoFrotaAgora'), 'CartaoFrotaAgora'),
  },
  {
    id: 'documentacao-do-carro',
    titulo: 'Documento do carro vencendo',
    oQueResponde: 'Que licenciamento, IPVA ou seguro venceu ou está para vencer?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoDocumentacaoDoCarro'), 'CartaoDocumentacaoDoCarro'),
  },
  {
    id: 'vistoria-a-conferir',
    titulo: 'Vistoria esperando conferência',
    oQueResponde: 'Que vistorias ninguém conferiu ainda, e quais trazem avaria?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoVistoriaAConferir'), 'CartaoVistoriaAConferir'),
  },
])
