import { addItem } from '@/data/gravacao/itens'

export const ROTULOS_DAS_ATIVIDADES = {
  importou: 'Importou',
  repetido: 'Arquivo repetido',
  falhou: 'Falhou',
  excluiu: 'Excluiu',
  'anexou-pdf': 'Anexou o PDF',
  observacao: 'Observação',
  continuou: 'Continuou',
  concluiu: 'Concluiu',
  encerrou: 'Encerrou',
} as const

export type AcaoDoExtrato = keyof typeof ROTULOS_DAS_ATIVIDADES

export interface OndeFoiAAtividade {
  contaId: string
  empresaId: string | null
  contaApelido: string
  bancoNome: string | null
  agencia: string | null
  contaNumero: string | null
  nomeArquivo: string | null
  extratoId?: string
}

/** Coleção `extratos_atividades`: quem fez o quê com cada extrato. O autor e a hora são postos pelo servidor. */
export interface AtividadeDoExtrato extends OndeFoiAAtividade {
  id: string
  acao: AcaoDoExtrato
  detalhe: string
  quando: string
  porUid: string
  porNome: string
  porEmail: string | null
}

/** Não lança: a falha do registro não desfaz o que se fez, e volta como aviso. */
export const registrarAtividadeDoExtrato = (
  acao: AcaoDoExtrato,
  onde: OndeFoiAAtividade,
  detalhe: string,
): Promise<string | null> =>
  addItem('extratos_atividades', { ...onde, acao, detalhe: detalhe.slice(0, 500) }).then(
    () => null,
    () => 'não consegui anotar isto no registro de atividades dos extratos',
  )
