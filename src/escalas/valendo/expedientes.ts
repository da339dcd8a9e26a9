import { estavaDesativado } from '@/cadastro/organizacao/situacaoDoPosto'
import { calendariosDosPostos, ehInativo } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasDoMes, mesesEntre, type Periodo } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import type { Contrato } from '@/faturamento/tipos'
import { type LinhaDeCobertura, linhasDoDia } from '../agenda/efetivo'
import type { FeriadosDoAmbiente } from '../agenda/feriadosDosPostos'
import type { Posto } from '../tipos'

export interface Expediente {
  /** O posto funciona: quem tem serviço nele, trabalha. */
  aberto: boolean
  /** Por que não abre. */
  porque: 'desativado' | 'feriado' | null
  /** O nome do feriado do lugar, abra o posto nele ou não. */
  feriado: string | null
}

export interface Expedientes {
  noDia: (postoId: string | null | undefined, dia: Dia) => Expediente
  /** Só os dias que não são como os outros: os de feriado e os de posto desativado. */
  diferentes: (postoId: string | null | undefined, periodo: Periodo) => ReadonlyMap<Dia, Expediente>
}

type Calendarios = ReturnType<typeof calendariosDosPostos>
type DeOndeVem = { postos: readonly Posto[]; config: FeriadosDoAmbiente } | { calendarios: Calendarios }

const COMO_SEMPRE: Expediente = { aberto: true, porque: null, feriado: null }

/** Se cada posto funciona em cada dia. O que não está entre os recebidos, porque quem olha não o lê, conta como aberto. */
export function expedientesDosPostos(deOndeVem: DeOndeVem): Expedientes {
  const calendarios =
    'calendarios' in deOndeVem ? deOndeVem.calendarios : calendariosDosPostos(deOndeVem.postos, deOndeVem.config)

  const noDia: Expedientes['noDia'] = (postoId, dia) => {
    const posto = calendarios.postoDe(postoId)
    if (!posto) return COMO_SEMPRE
    const calendario = calendarios.doPosto(postoId, dia)
    const feriado = calendarioDoMes(dia.slice(0, 7), calendario).nomes.get(dia) ?? null
    if (estavaDesativado(posto, dia)) return { aberto: false, porque: 'desativado', feriado }
    if (!feriado) return COMO_SEMPRE
    const fecha = !!calendario.postoFechaNoFeriado
    return { aberto: !fecha, porque: fecha ? 'feriado' : null, feriado }
  }

  /** Do posto que foi sempre o mesmo, só os feriados podem ser diferentes. */
  const diasAVer = (postoId: string, { de, ate }: Periodo): Iterable<Dia> => {
    const { anteriores, fechaEm, status } = calendarios.postoDe(postoId) ?? {}
    const meses = mesesEntre(de.slice(0, 7), ate)
    return anteriores?.length || fechaEm || ehInativo(status)
      ? meses.flatMap(diasDoMes)
      : meses.flatMap(mes => [...calendarioDoMes(mes, calendarios.doPosto(postoId)).nomes.keys()])
  }
  // Uma conta de muita gente pergunta pelos mesmos postos, sempre com o mesmo período.
  const prontos = new Map<string, ReadonlyMap<Dia, Expediente>>()
  const diferentes: Expedientes['diferentes'] = (postoId, periodo) => {
    const chave = `${periodo.de}/${periodo.ate}/${postoId}`
    const pronto = prontos.get(chave)
    if (pronto || !postoId) return pronto ?? new Map()
    const dias = new Map<Dia, Expediente>()
    for (const dia of diasAVer(postoId, periodo)) {
      const expediente = dia >= periodo.de && dia <= periodo.ate ? noDia(postoId, dia) : COMO_SEMPRE
      if (expediente !== COMO_SEMPRE) dias.set(dia, expediente)
    }
    prontos.set(chave, dias)
    return dias
  }
  return { noDia, diferentes }
}

/** O que cada linha do posto pede neste dia; nada, naquele em que ele não abre. */
export function linhasPedidas(posto: Posto, dia: Dia, expedientes: Expedientes): LinhaDeCobertura[] {
  const { aberto, feriado } = expedientes.noDia(posto.id, dia)
  return aberto ? linhasDoDia(naData(posto, dia).previstos ?? [], dia, { feriado: !!feriado }) : []
}

export const pedidosNoDia = (posto: Posto, dia: Dia, expedientes: Expedientes): number =>
  somaDe(linhasPedidas(posto, dia, expedientes), ({ previsto }) => previsto)

/** O posto que passou a um contrato novo já funcionava pelo de antes. */
const jaTeveContrato = ({ anteriores }: Posto): boolean =>
  !!anteriores?.some(({ campo, valor }) => campo === 'contratoId' && valor)

/**
 * O primeiro dia do contrato: antes dele não se deve nada ao cliente, e ninguém faz falta. Quem foi lotado mais cedo trabalha e
 * recebe: `noDia` não o pergunta.
 */
export const inicioDoServico = (
  posto: Posto,
  contratos: readonly Pick<Contrato, 'id' | 'vigenciaInicio'>[],
): Dia | undefined =>
  jaTeveContrato(posto) ? undefined : contratos.find(({ id }) => id === posto.contratoId)?.vigenciaInicio
