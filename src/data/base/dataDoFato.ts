/*
 * Picks, for a named rule, the day of a document that decides which law applies, and reports which
 * date supplied it. The rules never touch the raw document: they receive a reader that turns a
 * field name into a day or null, and only state an order of preference. The certain date is tried
 * first, then the forecast where the rule has one. An unknown rule or a lack of readable dates
 * comes back as ok: false with a message for the user.
 */
import { type Dia, ehMes, ultimoDiaDoMes } from '../calendario/dias'
import { diaNoFuso } from '../calendario/fuso'

export const ROTULOS_DAS_DATAS = {
  emissao: 'a data de emissão',
  competencia: 'a competência',
  prestacao: 'a data da prestação',
  vencimento: 'o vencimento',
  pagamento: 'a data do pagamento',
  credito: 'a data do crédito',
  fim_da_competencia: 'o último dia da competência',
}

export type DataUsada = keyof typeof ROTULOS_DAS_DATAS
export type DatasDoDocumento = Partial<Record<Exclude<DataUsada, 'fim_da_competencia'>, unknown>>

export type DataDoFato = { ok: true; dia: Dia; usada: DataUsada; previsao: boolean } | { ok: false; motivo: string }

type Achada = { dia: Dia; usada: DataUsada }
type Ler = (campo: DataUsada) => Achada | null

function lerDataDoDocumento(campo: DataUsada, documento: DatasDoDocumento): Dia {
  if (campo === 'fim_da_competencia') {
    // A full date works as well as a month: '2026-05-10' is cut to '2026-05', whose last day is
    // 2026-05-31. Trimming comes first so that leading spaces do not use up the seven characters.
    const mes = String(documento.competencia ?? '')
      .trim()
      .slice(0, 7)
    return ehMes(mes) ? ultimoDiaDoMes(mes) : ''
  }
  const valor = documento[campo]
  // Any other type, Date objects included, counts as a missing date. The falsy result is what the
  // reader in dataDoFato turns into null.
  return typeof valor === 'string' || typeof valor === 'number' ? diaNoFuso(valor) : ''
}

/** No empate vale a primeira. */
const aMaisCedo = (ler: Ler, a: DataUsada, b: DataUsada): Achada | null => {
  const x = ler(a)
  const y = ler(b)
  // Year-month-day text sorts in calendar order, so a plain comparison is enough: pagamento
  // 2026-03-10 and credito 2026-03-05 give credito. If only one can be read, that one is used.
  return x && y ? (y.dia < x.dia ? y : x) : (x ?? y)
}

const previstoPelaNota = (ler: Ler) => ler('vencimento') ?? ler('emissao')

/**
 * falta is a noun phrase that completes "Não consegui ler …", so it has to name every date the
 * rule tries.
 */
type Regra = { certa: (ler: Ler) => Achada | null; prevista?: (ler: Ler) => Achada | null; falta: string }

const PAGAMENTO: Regra = {
  certa: ler => ler('pagamento'),
  prevista: previstoPelaNota,
  falta: 'a data do pagamento, do vencimento nem da emissão',
}

const REGRAS = {
  emissao: { certa: ler => ler('emissao'), falta: 'a data de emissão' },
  competencia: { certa: ler => ler('fim_da_competencia'), falta: 'a competência' },
  prestacao: {
    certa: ler => ler('prestacao') ?? ler('fim_da_competencia'),
    falta: 'a data da prestação nem a competência',
  },
  pagamento: PAGAMENTO,
  pagamento_adm_publica: PAGAMENTO,
  pagamento_ou_credito: {
    certa: ler => aMaisCedo(ler, 'pagamento', 'credito'),
    prevista: previstoPelaNota,
    falta: 'a data do pagamento, do crédito, do vencimento nem da emissão',
  },
  fato_gerador_ibscbs: {
    // The end of the competência sits inside certa, so falling back to it is not marked as a
    // forecast.
    certa: ler => aMaisCedo(ler, 'vencimento', 'pagamento') ?? ler('fim_da_competencia'),
    falta: 'o vencimento, o pagamento nem a competência',
  },
} satisfies Record<string, Regra>

export type RegraDeDataDoFato = keyof typeof REGRAS

/**
 * An own-property check keeps inherited names such as 'toString' from passing as rules.
 */
const regraConhecida = (regra: string): regra is RegraDeDataDoFato => Object.hasOwn(REGRAS, regra)

/** O dia do documento que decide qual lei vale, conforme a regra da informação. */
export function dataDoFato(regra: string, documento: DatasDoDocumento): DataDoFato {
  if (!regraConhecida(regra)) return { ok: false, motivo: `regra de data do fato desconhecida ("${regra}")` }
  const { certa, prevista, falta }: Regra = REGRAS[regra]
  const ler: Ler = campo => {
    const dia = lerDataDoDocumento(campo, documento)
    return dia ? { dia, usada: campo } : null
  }
  const conhecida = certa(ler)
  // With only vencimento filled in, PAGAMENTO finds nothing certain and returns usada 'vencimento'
  // with previsao true.
  const achada = conhecida ?? prevista?.(ler)
  return achada
    ? { ok: true, ...achada, previsao: !conhecida }
    : { ok: false, motivo: `Não consegui ler ${falta} — a regra depende dela. Corrija a data no documento.` }
}
