import { SEMPRE } from '@nuvem/comum/anteriores'
import { ufValida } from '../endereco/ufs'
import { type ComPassado, desdeQuandoVale, naData } from '../passado/passado'
import type { FeriadoDefinido } from './catalogoDeFeriados'
import type { Dia } from './dias'
import type { Calendario, Local } from './feriados'

interface PostoComLugar extends ComPassado {
  id?: string
  uf?: string | null
  municipio?: string | null
  fechaNoFeriado?: boolean
  status?: string | null
  fechaEm?: Dia | null
}
/** O que o calendário lê dos parâmetros do DP. */
type FeriadosDoAmbiente = {
  localPadrao?: Partial<Local> | null
  feriadosExtras?: readonly string[] | null
  feriadosLocais?: readonly FeriadoDefinido[] | null
}
export type OrigemDoLocal = 'posto' | 'ambiente' | 'nenhuma'
export type CalendarioDoPosto = Required<Omit<Calendario, 'noDia'>> & {
  origemDoLocal: OrigemDoLocal
  postoFechaNoFeriado?: true
  /** O posto já não funciona: ninguém é esperado nele. */
  postoDesativado?: true
  noDia?: (dia: Dia) => CalendarioDoPosto
}

export const fechaNoFeriado = (calendario: Partial<CalendarioDoPosto> | undefined, dia: Dia): boolean =>
  !!(calendario?.noDia?.(dia) ?? calendario)?.postoFechaNoFeriado

export const postoDesativado = (calendario: Partial<CalendarioDoPosto> | undefined, dia: Dia): boolean =>
  !!(calendario?.noDia?.(dia) ?? calendario)?.postoDesativado

export const ehInativo = (situacao: string | null | undefined): boolean => situacao?.trim().toLowerCase() === 'inativo'

/** Tem dia marcado para fechar, e já chegou a ele. */
const passouDoFecho = ({ fechaEm }: PostoComLugar, dia = ''): boolean => !!fechaEm && dia >= fechaEm

/** Do posto que fechou antes de isso se lembrar, não se sabe desde quando, ainda que depois reabra: os dias dele julgam-se como sempre. */
export const fechouNumDia = (posto: PostoComLugar, dia?: Dia): boolean =>
  passouDoFecho(posto, dia) ||
  (ehInativo(naData(posto, dia ?? '').status) && desdeQuandoVale(posto, 'status', dia) !== SEMPRE)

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
  desativado = !!posto && fechouNumDia(posto),
): CalendarioDoPosto {
  const { origem, ...local } = localDoPosto(posto, parametros)
  return {
    feriadosExtras: parametros?.feriadosExtras ?? [],
    feriadosLocais: parametros?.feriadosLocais ?? [],
    local: origem === 'nenhuma' ? null : local,
    origemDoLocal: origem,
    ...(posto?.fechaNoFeriado === true && { postoFechaNoFeriado: true }),
    ...(desativado && { postoDesativado: true }),
  }
}

type IdDoPosto = string | null | undefined

/** O calendário de cada posto, montado uma vez só; sem posto, ou de um que não existe, o do ambiente. */
export function calendariosDosPostos(
  postos: readonly PostoComLugar[],
  parametros: FeriadosDoAmbiente | null | undefined,
): {
  /** O posto, se está entre estes. */
  postoDe: (postoId: IdDoPosto) => PostoComLugar | undefined
  /** Sem o dia, o de agora. */
  doPosto: (postoId: IdDoPosto, dia?: Dia) => CalendarioDoPosto
  /**
   * Um calendário só, com os feriados do posto de cada dia (`postoPorDia`). De quem não mudou, passe o posto: se também
   * ele não mudou, é o mesmo calendário para toda a gente dele. De quem está em vários, `postosDoDia` diz quais a pedem.
   */
  vivido: (
    posto: IdDoPosto | ((dia: Dia) => IdDoPosto),
    postosDoDia?: (dia: Dia) => readonly IdDoPosto[],
  ) => CalendarioDoPosto
  /** O posto em que se espera a pessoa nesse dia: dos que a pedem, o dela, ou outro se esse fechou. */
  ondeSeEspera: (posto: IdDoPosto, dia: Dia, postosDoDia?: (dia: Dia) => readonly IdDoPosto[]) => IdDoPosto
} {
  const doAmbiente = calendarioDoPosto(null, parametros)
  const porId = new Map(postos.map(posto => [posto.id, posto]))
  const abertos = new Map<PostoComLugar, CalendarioDoPosto>()
  const fechados = new Map<PostoComLugar, CalendarioDoPosto>()
  // Os meses guardam-se por calendário: os postos de uma cidade dividem o dela.
  const doLugar = new Map<string, CalendarioDoPosto>()
  const montar = (deHoje: PostoComLugar, dia: Dia) => {
    const posto = naData(deHoje, dia)
    const montados = passouDoFecho(posto, dia) ? fechados : abertos
    const montado = montados.get(posto)
    if (montado) return montado
    const novo = calendarioDoPosto(posto, parametros, fechouNumDia(deHoje, dia || undefined))
    const lugar = JSON.stringify([novo.local, novo.origemDoLocal, novo.postoFechaNoFeriado, novo.postoDesativado])
    const calendario = doLugar.get(lugar) ?? novo
    doLugar.set(lugar, calendario)
    montados.set(posto, calendario)
    return calendario
  }
  const postoDe = (postoId: IdDoPosto) => (postoId ? porId.get(postoId) : undefined)
  const mudaComODia = (posto: PostoComLugar | undefined) => !!posto?.anteriores?.length || !!posto?.fechaEm
  const doPosto = (postoId: IdDoPosto, dia = '') => {
    const posto = postoDe(postoId)
    return posto ? montar(posto, dia) : doAmbiente
  }
  const dosQueMudaram = new Map<string, CalendarioDoPosto>()
  const doPostoQueMudou = (postoId: string) => {
    const calendario = dosQueMudaram.get(postoId) ?? { ...doAmbiente, noDia: (dia: Dia) => doPosto(postoId, dia) }
    dosQueMudaram.set(postoId, calendario)
    return calendario
  }
  const fechou = (posto: IdDoPosto, dia: Dia) => !!doPosto(posto, dia).postoDesativado
  const ondeSeEspera = (posto: IdDoPosto, dia: Dia, postosDoDia?: (dia: Dia) => readonly IdDoPosto[]) => {
    const pedem = postosDoDia?.(dia) ?? []
    const seu = !pedem.length || pedem.includes(posto) ? posto : pedem[0]
    return (fechou(seu, dia) && pedem.find(outro => !fechou(outro, dia))) || seu
  }
  return {
    postoDe,
    doPosto,
    ondeSeEspera,
    vivido: (posto, postosDoDia) => {
      const mudou = typeof posto === 'function' || !!postosDoDia || mudaComODia(postoDe(posto))
      if (!mudou) return doPosto(posto)
      if (typeof posto !== 'function' && !postosDoDia) return doPostoQueMudou(posto!)
      const noDia = (dia: Dia) =>
        doPosto(ondeSeEspera(typeof posto === 'function' ? posto(dia) : posto, dia, postosDoDia), dia)
      return { ...doAmbiente, noDia }
    },
  }
}
