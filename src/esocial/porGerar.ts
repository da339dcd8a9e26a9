import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import type { Mes } from '@/data/calendario/dias'
import type { FatoParaPrazo } from './prazos/fatoDeUmEvento'
import type { AmbienteDoEvento, EventoEsocial, ReferenciaDoEvento } from './tipos'

/** Coleção `esocial_por_gerar`: o que já devia ser um rascunho, e a que faltam dados. Só o servidor a grava. */
export interface EventoPorGerar extends Pick<EventoEsocial, 'codigo' | 'rotulo' | 'origem'> {
  id: string
  ambiente: AmbienteDoEvento
  empresaId: string
  competencia: Mes
  /** Nulo numa tabela da empresa. */
  funcionarioId: string | null
  referencia: ReferenciaDoEvento
  /** O que houve, e em que dia. */
  fato: FatoParaPrazo
  /** Quando se registrou a mudança de contrato que ele conta: desfeita ela, já não é devido. */
  registradaEm?: string | null
  /** O que impede, com o lugar em que se corrige. */
  faltas: PendenciaDoEvento[]
}

/** O evento do estrangeiro não se monta aqui: declara-se no site do governo, e quem o fez di-lo. */
export const soNoSiteDoGoverno = ({ codigo, faltas }: Pick<EventoPorGerar, 'codigo' | 'faltas'>): boolean =>
  codigo === 'S-2205' && faltas.some(({ chave }) => chave === 'pessoa.imigrante')

/** "S-2206: falta a média de horas por semana do contrato." */
export function oQueFaltaParaGerar({ codigo, faltas }: Pick<EventoPorGerar, 'codigo' | 'faltas'>): string {
  const [primeira = 'Faltam dados.', ...outras] = faltas.map(({ oQueFalta }) => oQueFalta)
  // Só a frase que começa por uma palavra comum: "CPF inválido" fica como está.
  const frase = /^.\p{Ll}|^[AEO] /u.test(primeira) ? primeira.charAt(0).toLowerCase() + primeira.slice(1) : primeira
  return `${codigo}: ${frase}${outras.length ? ` (e mais ${outras.length})` : ''}`
}
