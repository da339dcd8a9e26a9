import { ufValida } from '../endereco/ufs'
import type { FeriadoDefinido } from './catalogoDeFeriados'
import type { Calendario, Local } from './feriados'

type PostoComLugar = {
  id?: string
  uf?: string | null
  municipio?: string | null
  fechaNoFeriado?: boolean
}
/** O que o calendário lê dos parâmetros do DP. */
type FeriadosDoAmbiente = {
  localPadrao?: Partial<Local> | null
  feriadosExtras?: readonly string[] | null
  feriadosLocais?: readonly FeriadoDefinido[] | null
}
export type OrigemDoLocal = 'posto' | 'ambiente' | 'nenhuma'
export type CalendarioDoPosto = Required<Calendario> & { origemDoLocal: OrigemDoLocal; postoFechaNoFeriado?: true }

const lerLocal = (lugar: { uf?: string | null; municipio?: string | null } | null | undefined): Local | null => {
  const uf = ufValida(lugar?.uf)
  const municipio = lugar?.municipio?.trim() ?? ''
  return uf && municipio ? { uf, municipio } : null
}

/** Onde o posto fica; quando ele não diz, a praça padrão do ambiente. */
export function localDoPosto(
  posto: PostoComLugar | null | undefined,
  parametros: FeriadosDoAmbiente | null | undefined,
): Local & { origem: OrigemDoLocal } {
  const doPosto = lerLocal(posto)
  if (doPosto) return { ...doPosto, origem: 'posto' }
  const doAmbiente = lerLocal(parametros?.localPadrao)
  return doAmbiente ? { ...doAmbiente, origem: 'ambiente' } : { uf: '', municipio: '', origem: 'nenhuma' }
}

/** O calendário de feriados do posto; sem posto, o do ambiente. */
export function calendarioDoPosto(
  posto: PostoComLugar | null | undefined,
  parametros: FeriadosDoAmbiente | null | undefined,
): CalendarioDoPosto {
  const { origem, ...local } = localDoPosto(posto, parametros)
  return {
    feriadosExtras: parametros?.feriadosExtras ?? [],
    feriadosLocais: parametros?.feriadosLocais ?? [],
    local: origem === 'nenhuma' ? null : local,
    origemDoLocal: origem,
    ...(posto?.fechaNoFeriado === true && { postoFechaNoFeriado: true }),
  }
}

/** O calendário de cada posto, montado uma vez só; sem posto, ou de um que não existe, o do ambiente. */
export function calendariosDosPostos(
  postos: readonly PostoComLugar[],
  parametros: FeriadosDoAmbiente | null | undefined,
): {
  doPosto: (postoId: string | null | undefined) => CalendarioDoPosto
  doAmbiente: CalendarioDoPosto
  semLocalProprio: { postoId: string; origem: OrigemDoLocal }[]
} {
  const doAmbiente = calendarioDoPosto(null, parametros)
  const porPosto = new Map(
    postos.flatMap(posto => (posto.id ? [[posto.id, calendarioDoPosto(posto, parametros)]] : [])),
  )
  const semLocalProprio = [...porPosto].flatMap(([postoId, { origemDoLocal: origem }]) =>
    origem === 'posto' ? [] : { postoId, origem },
  )
  return { doPosto: postoId => porPosto.get(postoId ?? '') ?? doAmbiente, doAmbiente, semLocalProprio }
}
