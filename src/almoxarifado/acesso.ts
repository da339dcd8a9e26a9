import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'
import { escreveItem, escreveLocal, escreveTamanhos } from './saldos/quemGrava'

const doServidor = (colecao: Parameters<typeof leituraDe>[0]) => ({ ...leituraDe(colecao), escreve: () => false })

export const acesso: TabelaDeAcesso<Ator> = {
  // Material: os saldos só mudam pelos documentos, e estes só pela ação do almoxarifado.
  almox_itens: {
    ...leituraDe('almox_itens'),
    escreve: escreveItem,
    soServidor: ['saldoAberturaDocId'],
    indices: [['codigo'], ['codigoBarras']],
  },
  almox_locais: { ...leituraDe('almox_locais'), escreve: escreveLocal },
  almox_pessoas: { ...leituraDe('almox_pessoas'), escreve: escreveTamanhos },
  almox_saldos: doServidor('almox_saldos'),
  almox_documentos: {
    ...doServidor('almox_documentos'),
    indices: [['quando'], ['destino.funcionarioId'], ['destino.postoId']],
  },
  almox_movimentos: {
    ...doServidor('almox_movimentos'),
    indices: [['quando'], ['localId', 'quando'], ['itemId', 'quando'], ['documentoId']],
  },
  almox_requisicoes: { ...doServidor('almox_requisicoes'), indices: [['quando'], ['estado']] },
  almox_contagens: { ...doServidor('almox_contagens'), indices: [['quando'], ['estado']] },
  almox_assinaturas: doServidor('almox_assinaturas'),
  almox_posses: doServidor('almox_posses'),

  // Bens
  ativos: { ...doServidor('ativos'), indices: [['posseId']] },
  ativos_eventos: doServidor('ativos_eventos'),
  ativos_faltas: doServidor('ativos_faltas'),
  patrimonio_anexos: doServidor('patrimonio_anexos'),
  patrimonio_auditorias: doServidor('patrimonio_auditorias'),
  patrimonio_os: doServidor('patrimonio_os'),
  patrimonio_papeis: doServidor('patrimonio_papeis'),
}
