/*
 * Works out, for the rehearsal, the totals the government would return for payroll events. A
 * remuneration or dismissal is summed by the incidence codes of its rubrics; its income tax stays
 * on the statements, outside the totals. A payment later finds those statements and turns their
 * tax into a total, and the closing adds up whatever was recorded for the period. Payments and
 * closings therefore depend on the earlier results handed to them.
 */
import { type EncargosDaEmpresa, fgtsPctDaPessoa } from '@/cadastro/empresas/encargos'
import type { DadosDaRubrica } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type NoDoXml, somaDosNos, textoDoNo, todosOsNos } from '@/data/servidor/governo/lerXml'
import { percentualDe } from '@/folha/calculo/ganhos'
import { inssDoEmpregado } from '@/folha/tabelas/inss'

/** O que o governo sabe de fora dos eventos do mês. */
export interface TabelasDoEnsaio {
  rubricas: ReadonlyMap<string, DadosDaRubrica>
  encargos: Pick<EncargosDaEmpresa, 'inssPatronalPct' | 'fgtsPct'>
  baseLegal: BaseParaCalculo
}

/**
 * The starting point for payments and closings, which copy it rather than change it. A field added
 * here also enters the closing's sum, which walks these keys.
 */
export const NADA_APURADO = {
  baseComum: 0,
  baseSoDoSegurado: 0,
  inssCalculado: 0,
  inssDescontado: 0,
  patronal: 0,
  salarioFamilia: 0,
  salarioMaternidade: 0,
  baseFgts: 0,
  fgts: 0,
  irrf: 0,
}

export type ValoresApurados = typeof NADA_APURADO

/** O que o ensaio guarda de um evento aceito, para somar no fechamento. */
export interface Apuracao {
  cpf: string
  perApur: string
  valores: ValoresApurados
  /** O imposto só é devido quando o demonstrativo é pago. */
  demonstrativos: { ideDmDev: string; irrf: number }[]
}

export const itensDaFolha = (no: NoDoXml): NoDoXml[] => [
  ...todosOsNos(no, 'itensRemun'),
  ...todosOsNos(no, 'detVerbas'),
]

/**
 * Reads the items once and returns a function that sums them by incidence. An item whose rubric is
 * not in the table has no code to match, so it adds nothing to any sum.
 */
function somador(no: NoDoXml, rubricas: TabelasDoEnsaio['rubricas']) {
  const itens = itensDaFolha(no).map(item => {
    const rubrica = rubricas.get(textoDoNo(item, 'codRubr'))
    // Types 2 and 4 subtract. With the same incidence code, an earning of 300000 centavos and a
    // discount of 20000 leave a base of 280000.
    const sinal = rubrica?.tpRubr === '2' || rubrica?.tpRubr === '4' ? -1 : 1
    return { rubrica, centavos: sinal * somaDosNos([item], 'vrRubr') }
  })
  return (campo: 'codIncCP' | 'codIncIRRF' | 'codIncFGTS', ...codigos: string[]) =>
    itens.reduce((soma, { rubrica, centavos }) => soma + (codigos.includes(rubrica?.[campo] ?? '') ? centavos : 0), 0)
}

/** Uma remuneração ou um desligamento, somados pelas incidências de cada rubrica. */
export function apurarRemuneracao(evento: NoDoXml, { rubricas, encargos, baseLegal }: TabelasDoEnsaio): Apuracao {
  // A dismissal without perApur takes its month from the termination date: 2026-11-18 gives
  // 2026-11.
  const perApur = textoDoNo(evento, 'perApur') || textoDoNo(evento, 'dtDeslig').slice(0, 7)
  // A yearly period such as 2026 uses December's rates, 2026-12, while the result keeps 2026 as
  // its perApur.
  const mes = perApur.length === 4 ? `${perApur}-12` : perApur
  const soma = somador(evento, rubricas)
  // Discounts larger than the earnings give a base of zero, never a negative one.
  const previdencia = (...codigos: string[]) => Math.max(0, soma('codIncCP', ...codigos))
  // Called once for each group of codes, so the contribution is worked out on two separate sums
  // and not on their total.
  const inssSobre = (...codigos: string[]) => inssDoEmpregado(previdencia(...codigos), mes, baseLegal)
  const baseFgts = Math.max(0, soma('codIncFGTS', '11', '12', '21'))
  const vinculo = textoDoNo(evento, 'codCateg') === '103' ? 'Jovem Aprendiz' : undefined
  return {
    cpf: textoDoNo(evento, 'cpfTrab'),
    perApur,
    valores: {
      baseComum: previdencia('11', '12'),
      baseSoDoSegurado: previdencia('15', '16', '21', '22'),
      inssCalculado: inssSobre('11', '15', '21') + inssSobre('12', '16', '22'),
      inssDescontado: Math.abs(soma('codIncCP', '31', '32')),
      patronal: percentualDe(previdencia('11', '12', '13', '14'), encargos.inssPatronalPct),
      salarioFamilia: previdencia('51'),
      salarioMaternidade: previdencia('21', '22'),
      baseFgts,
      fgts: percentualDe(baseFgts, fgtsPctDaPessoa(encargos, { vinculo }, mes, baseLegal)),
      irrf: 0,
    },
    demonstrativos: todosOsNos(evento, 'dmDev').map(demonstrativo => ({
      ideDmDev: textoDoNo(demonstrativo, 'ideDmDev'),
      irrf: Math.abs(somador(demonstrativo, rubricas)('codIncIRRF', '31', '32', '33', '34')),
    })),
  }
}

/**
 * Tax is counted in the period of the payment, not of the work. A statement from 2026-10 with
 * 15000 of tax, paid by an event of 2026-11, puts 15000 in November. Period and ideDmDev must both
 * match; a payment with no matching statement adds nothing.
 */
export function apurarPagamentos(evento: NoDoXml, anteriores: readonly Apuracao[]): Apuracao {
  const cpf = textoDoNo(evento, 'cpfBenef')
  const daPessoa = anteriores.filter(anterior => anterior.cpf === cpf)
  const pagos = todosOsNos(evento, 'infoPgto').flatMap(pagamento =>
    daPessoa
      .filter(({ perApur }) => perApur === textoDoNo(pagamento, 'perRef'))
      .flatMap(({ demonstrativos }) => demonstrativos)
      .filter(({ ideDmDev }) => ideDmDev === textoDoNo(pagamento, 'ideDmDev')),
  )
  const irrf = pagos.reduce((soma, pago) => soma + pago.irrf, 0)
  return { cpf, perApur: textoDoNo(evento, 'perApur'), valores: { ...NADA_APURADO, irrf }, demonstrativos: [] }
}

export function apurarFechamento(evento: NoDoXml, anteriores: readonly Apuracao[]): Apuracao {
  const perApur = textoDoNo(evento, 'perApur')
  const valores = { ...NADA_APURADO }
  // Periods are compared as written, so the yearly 2026 does not mix with 2026-12.
  for (const anterior of anteriores.filter(outro => outro.perApur === perApur))
    for (const chave of Object.keys(valores) as (keyof ValoresApurados)[]) valores[chave] += anterior.valores[chave]
  return { cpf: '', perApur, valores, demonstrativos: [] }
}
