/*
 * Typed calls to the two server functions behind the report: one sends it, the other reads it
 * through a link. The `typeof import` forms bring in types alone, so no server code is loaded
 * here.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { relatorioPeloLink } from '../../acompanhar/relatorio/relatorioPeloLink'
import { comFrase } from '../modelos/tratativa'

const enviar = noServidor<typeof import('../servidor/enviarRelatorioDoChecklist.funcao')>('enviarRelatorioDoChecklist')
const publico =
  noServidor<typeof import('../servidor/relatorioDoChecklistPublico.funcao')>('relatorioDoChecklistPublico')

export const mandarRelatorioDoChecklist = (execId: string) =>
  comFrase(enviar({ execId }), 'O relatório não foi enviado — tente de novo em instantes.')

export const checklistPeloLink = relatorioPeloLink(() => publico)

export type RelatorioPublico = NonNullable<Awaited<ReturnType<typeof checklistPeloLink.abrir>>['relatorio']>
