import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPode, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

export const acesso: TabelaDeAcesso<Ator> = {
  folhas_fechadas: { ...leituraDe('folhas_fechadas'), escreve: () => false, indices: [['competencia']] },
  // Quem lança uma falta precisa saber se o mês já foi pago, e não quanto.
  meses_fechados: {
    ...leituraDe('meses_fechados'),
    escreve: () => false,
    copiaDe: { colecao: 'folhas_fechadas', campos: ['competencia', 'empresaId', 'fechadaEm', 'reabertaEm'] },
  },
}

export const config: RegrasDeConfig = {
  // A tolerância, os feriados e o intervalo do rastreio valem também no relógio e no celular de cada um.
  dp: { le: quem => leColecaoInteira('config', quem), escreve: quem => atorPode(quem, 'dpParametros') },
}
