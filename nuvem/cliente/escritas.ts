import type { Escrita } from '../comum/escrita'
import { codificar, type DadosCrus } from '../comum/valores'
import type { ReferenciaDoDocumento } from './referencias'

/** Campos com os valores da plataforma, datas e marcas; um campo sem valor é recusado. */
export type DadosParaGravar = Readonly<Record<string, unknown>>

const crus = (dados: DadosParaGravar): DadosCrus => codificar(dados) as DadosCrus

export const gravacao = (
  { caminho }: ReferenciaDoDocumento,
  dados: DadosParaGravar,
  { merge = false }: { merge?: boolean } = {},
): Escrita => ({ op: merge ? 'mesclar' : 'gravar', caminho, dados: crus(dados) })

export const criacao = ({ caminho }: ReferenciaDoDocumento, dados: DadosParaGravar): Escrita => ({
  op: 'criar',
  caminho,
  dados: crus(dados),
})

export const atualizacao = ({ caminho }: ReferenciaDoDocumento, patch: DadosParaGravar): Escrita => ({
  op: 'atualizar',
  caminho,
  dados: crus(patch),
})
