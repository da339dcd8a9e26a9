/*
 * Defines the data that an S-2230 carries and the path that ties an event to the record it came
 * from. entradaDoAfastamento joins the person's identification to a start and an optional end, and
 * afastamentoDasFerias fills that start from a vacation. Since a leave can reach the government in
 * two events, start and end, both carry a fact ending in the same path, and terminoInformado and
 * ehDoAfastamento rely on that ending to bring them together.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { FERIAS } from '@/cadastro/esocial/codigosDeAfastamento'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import { matriculaNoEsocial } from '../admissao/contrato'
import type { EventoEsocial } from '../tipos'

export type OrigemDoAfastamento = 'ausencia' | 'ferias' | 'escala_zerada' | 'central'

export interface InicioDoAfastamento {
  dtIniAfast: Dia
  codMotAfast: string
  infoMesmoMtv?: 'S' | 'N'
  tpAcidTransito?: '1' | '2' | '3'
  observacao?: string
  perAquis?: { dtInicio: Dia; dtFim: Dia }
  /** Só no mandato sindical. */
  cnpjSind?: string
  infOnusRemun?: string
}

/** Sem `inicio`, é o término de um afastamento que o governo já tem em aberto. */
export interface EntradaDoAfastamento {
  empresaId: string
  funcionarioId: string
  cpf: string
  matricula: string | null
  inicio: InicioDoAfastamento | null
  /**
   * Null means the leave is still open. With `inicio` also null there is nothing to inform, and
   * montarS2230 reports it as a pendência.
   */
  fim: { dtTermAfast: Dia } | null
  origem: OrigemDoAfastamento
}

export type AfastamentoComInicio = EntradaDoAfastamento & { inicio: InicioDoAfastamento }

/**
 * An empty string counts as no end, just like null or undefined; the form of the central may send
 * ''.
 */
export const entradaDoAfastamento = (
  ficha: Funcionario,
  empresaId: string,
  origem: OrigemDoAfastamento,
  inicio: InicioDoAfastamento,
  fim: Dia | null | undefined,
): AfastamentoComInicio => ({
  empresaId,
  funcionarioId: ficha.id,
  cpf: soDigitos(ficha.cpf),
  matricula: matriculaNoEsocial(ficha),
  inicio,
  fim: fim ? { dtTermAfast: fim } : null,
  origem,
})

export function afastamentoDasFerias(ferias: Ferias, ficha: Funcionario, empresaId: string): AfastamentoComInicio {
  const perAquis = { dtInicio: ferias.aquisitivoDe, dtFim: ferias.aquisitivoAte }
  const inicio = { dtIniAfast: ferias.inicio, codMotAfast: FERIAS, perAquis }
  return entradaDoAfastamento(ficha, empresaId, 'ferias', inicio, ferias.fim)
}

/** Como termina a `referencia.fato` de todo evento desse afastamento. */
export const caminhoDoAfastamento = (origem: OrigemDoAfastamento, id: string): string => `/afast:${origem}:${id}`

type ComDatas = Pick<EventoEsocial<{ fim?: { dtTermAfast?: Dia } | null }>, 'referencia' | 'entrada'>

/** O afastamento que foi ao governo sem volta tem o término noutro evento, entre os `dePe`. */
export function terminoInformado(evento: ComDatas, dePe: readonly ComDatas[]): Dia | undefined {
  // Takes what follows the last slash, so '7/afast:ferias:9' and '7/termino/afast:ferias:9' both
  // give 'afast:ferias:9'.
  const caminho = ({ referencia }: ComDatas) => referencia?.fato?.split('/').at(-1)
  // An event without a path gets no siblings; otherwise undefined would equal undefined and join
  // unrelated events. Its own end, when it has one, comes first in the search.
  const doMesmo = caminho(evento) ? dePe.filter(um => caminho(um) === caminho(evento)) : []
  return [evento, ...doMesmo].map(({ entrada }) => entrada?.fim?.dtTermAfast).find(Boolean)
}

/**
 * Matches the start, the end and the whole leave alike. The person's id, ahead of the path, is not
 * compared, so the events given should already be of one person.
 */
export const ehDoAfastamento = (
  { codigo, referencia }: Pick<EventoEsocial, 'codigo' | 'referencia'>,
  origem: OrigemDoAfastamento,
  id: string,
): boolean => codigo === 'S-2230' && !!referencia?.fato?.endsWith(caminhoDoAfastamento(origem, id))
