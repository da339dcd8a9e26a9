import { EMPRESAS_DO_GRUPO } from './perguntas/daEmpresa'
import { perguntaPorId } from './questionario'
import { itensParaEscolher } from './respostas'
import type { RespostaDaImplantacao } from './tipos'

export interface EmpresaDoGrupo {
  id: string
  nome: string
  /** Sem pontuação; "" enquanto ninguém o disse. */
  cnpj: string
}

/** As empresas como foram respondidas, para os campos e as perguntas que são de cada uma. */
export function empresasDoGrupo(resposta: RespostaDaImplantacao | null | undefined): EmpresaDoGrupo[] {
  const pergunta = perguntaPorId(EMPRESAS_DO_GRUPO)
  return pergunta
    ? itensParaEscolher(pergunta, resposta).map(({ id, nome, documento: cnpj }) => ({ id, nome, cnpj }))
    : []
}
