/*
 * Reduces the raw entrada of an event to the few facts a deadline depends on. LEITORES holds one
 * reader per event code; fatoDeUmEvento starts from a null day and lets the reader's result
 * overwrite it, so a code with no reader still yields a fact with its code and month. Unreadable
 * dates become null here, and prazoDoFato later explains what is missing.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { ADMISSOES_POR_TRANSFERENCIA } from '../admissao/entradaDaAdmissao'
import type { EventoEsocial } from '../tipos'

export interface AfastamentoParaPrazo {
  codMotAfast?: string | null
  inicio?: Dia | null
  fim?: Dia | null
  origem?: string | null
  mesmaDoenca?: 'S' | 'N' | null
  recaidaAposAuxilio?: boolean
  diaQueCompleta16?: Dia | null
}

/** Aquilo de que se conta um prazo. */
export interface FatoParaPrazo {
  codigo: string
  competencia?: Mes | null
  dia?: Dia | null
  transferencia?: boolean
  mtvDeslig?: string | null
  prorrogacao?: boolean
  afastamento?: AfastamentoParaPrazo
}

type Campos = Record<string, unknown>

const texto = (valor: unknown) => (typeof valor === 'string' ? valor : null)
/**
 * The order of the arguments is the order of preference: the first valid ISO day wins, and
 * 2026-02-30 is passed over as if absent.
 */
const primeiroDia = (...valores: unknown[]) => valores.find(ehDiaIso) ?? null

const LEITORES: Partial<Record<string, (entrada: Campos) => Partial<FatoParaPrazo>>> = {
  'S-2200': ({ sucessao, contrato }) => {
    // A transfer counts from dtTransf and ignores dtAdm, even when only the latter is filled in.
    const transferencia = ADMISSOES_POR_TRANSFERENCIA.includes(comoMapa(sucessao).tpAdmissao)
    return { transferencia, dia: primeiroDia(transferencia ? comoMapa(sucessao).dtTransf : comoMapa(contrato).dtAdm) }
  },
  'S-2190': ({ dtAdm, dtAdmissao }) => ({ dia: primeiroDia(dtAdm, dtAdmissao) }),
  'S-2299': ({ dtDeslig, mtvDeslig }) => ({ dia: primeiroDia(dtDeslig), mtvDeslig: texto(mtvDeslig) }),
  'S-2205': ({ dtAlteracao }) => ({ dia: primeiroDia(dtAlteracao) }),
  'S-2206': ({ dtAlteracao, prorrogacao, dscAlt }) => ({
    dia: primeiroDia(dtAlteracao),
    prorrogacao: prorrogacao === true || /prorroga/i.test(texto(dscAlt) ?? ''),
  }),
  'S-2298': ({ dtEfetRetorno, infoReintegr, dtReintegracao }) => ({
    dia: primeiroDia(dtEfetRetorno, comoMapa(infoReintegr).dtEfetRetorno, dtReintegracao),
  }),
  'S-2230': ({ inicio, fim, origem }) => {
    // The event's dia falls back to the end of the leave, but inicio stays null then, which is how
    // casoDoAfastamento recognises a report of the end alone.
    const { codMotAfast, dtIniAfast, infoMesmoMtv } = comoMapa(inicio)
    const { dtTermAfast } = comoMapa(fim)
    return {
      dia: primeiroDia(dtIniAfast, dtTermAfast),
      afastamento: {
        codMotAfast: texto(codMotAfast),
        inicio: primeiroDia(dtIniAfast),
        fim: primeiroDia(dtTermAfast),
        origem: texto(origem),
        mesmaDoenca: infoMesmoMtv === 'S' || infoMesmoMtv === 'N' ? infoMesmoMtv : null,
      },
    }
  },
}

export const fatoDeUmEvento = ({
  codigo,
  competencia,
  entrada,
}: Pick<EventoEsocial<object>, 'codigo' | 'competencia' | 'entrada'>): FatoParaPrazo => ({
  codigo,
  competencia: ehMes(competencia) ? competencia : null,
  dia: null,
  ...LEITORES[codigo]?.(comoMapa(entrada)),
})
