/*
 * Works out the payroll charges a company owes by law, as percentages, from its tax regime, CNAE,
 * FAP and Simples annex. Two small readers turn the CNAE and the FAP into a value plus, when that
 * value had to be assumed, a sentence saying so. The main function multiplies the two, adds the
 * fixed rates and gathers the sentences into the list of pending points. A gap in the record
 * therefore never stops the calculation: it only marks the result as estimated.
 */
import { soDigitos } from '@/data/texto/basico'
import { comVirgula, percentualEmTexto as pct } from '@/data/texto/numeros'

const CPP_PCT = 20
/** FPAS 515. */
const TERCEIROS_PCT = 5.8
const RAT_ESTIMADO_PCT = 3
const FAP_MINIMO = 0.5
const FAP_MAXIMO = 2

/** Do Anexo V do Decreto 3.048/1999, só a vigilância e a limpeza: para as outras atividades o RAT sai estimado. */
const RAT_POR_CNAE: Readonly<Record<string, number>> = { '8011101': 3, '8121400': 3 }

export interface EncargosPelaLei {
  inssPatronalPct: number
  cppPct: number
  ratPct: number
  fap: number
  ratAjustadoPct: number
  terceirosPct: number
  /**
   * True exactly when pendencias has an entry, so the two must be set together.
   */
  estimado: boolean
  pendencias: string[]
  explicacao: string
  fonte: string
}

interface Tributacao {
  regime?: string | null
  cnae?: string | null
  fap?: number | null
  anexoSimples?: string | null
}

/**
 * A value ready for the calculation; pendencia is present only when the value was assumed instead
 * of read.
 */
interface Lido {
  valor: number
  pendencia?: string
}

/**
 * Turns "8011101" into "8011-1/01"; text that is not exactly seven digits comes back unchanged.
 */
export const cnaeEscrito = (codigo: string): string => codigo.replace(/^(\d{4})(\d)(\d{2})$/, '$1-$2/$3')
export const fapEscrito = (fap: number): string => fap.toFixed(4).replace('.', ',')
export const fapNaFaixa = (fap: number): boolean => fap >= FAP_MINIMO && fap <= FAP_MAXIMO

/**
 * Removes floating-point residue: 3 * 1.2 gives 3.5999999999999996 in JavaScript, and this brings
 * it back to 3.6.
 */
const quatroCasas = (numero: number): number => Math.round(numero * 10_000) / 10_000

function ratDoCnae(cnae: Tributacao['cnae']): Lido {
  const codigo = soDigitos(cnae)
  const valor = RAT_POR_CNAE[codigo]
  // A code absent from the table gives undefined and falls through to the estimate, where the
  // message depends on whether seven digits were present.
  if (valor) return { valor }
  const estimado = `o RAT foi estimado em ${RAT_ESTIMADO_PCT}%`
  return {
    valor: RAT_ESTIMADO_PCT,
    pendencia:
      codigo.length === 7
        ? `o CNAE ${cnaeEscrito(codigo)} não está na tabela de risco lida (Decreto 3.048, Anexo V) — ${estimado}; confirme com o contador`
        : `o CNAE preponderante não está na ficha — ${estimado} (grau de vigilância e limpeza)`,
  }
}

function fapQueVale(fap: Tributacao['fap']): Lido {
  // NaN and infinities count as a missing FAP, so they cannot spread into the percentages.
  if (typeof fap !== 'number' || !Number.isFinite(fap))
    return {
      valor: 1,
      pendencia: 'o FAP do CNPJ não está na ficha — usado 1,0000 (estimado); consulte o seu no portal do FAP',
    }
  // Both limits are accepted: 0.5 and 2 pass, while 2.5 falls back to 1 with a message quoting
  // what was typed.
  if (fapNaFaixa(fap)) return { valor: fap }
  return {
    valor: 1,
    pendencia: `o FAP digitado (${comVirgula(fap)}) está fora da faixa possível (${fapEscrito(FAP_MINIMO)} a ${fapEscrito(FAP_MAXIMO)}) — a conta usou 1,0000 (estimado) até você corrigir`,
  }
}

function pendenciaDoAnexo(anexo: Tributacao['anexoSimples']): string | undefined {
  if (anexo === 'IV') return undefined
  return anexo
    ? `o anexo do Simples gravado ("${anexo}") não é um dos que o sistema conhece — calculado como Anexo IV; escolha o anexo de novo na ficha`
    : 'o anexo do Simples não está na ficha — calculado como Anexo IV (vigilância, limpeza e conservação), que paga a CPP fora do DAS'
}

const DENTRO_DO_DAS = {
  inssPatronalPct: 0,
  cppPct: 0,
  ratPct: 0,
  ratAjustadoPct: 0,
  terceirosPct: 0,
  estimado: false,
  explicacao:
    'Simples Nacional, anexos I a III: o INSS da empresa já está dentro do DAS e as contribuições de terceiros são dispensadas.',
  fonte: 'LC 123/2006, art. 13, VI e §3º',
}

/** O INSS da empresa pelo regime. O que falta na ficha vira estimativa, com a frase que diz o quê. */
export function encargosPelaLei({ regime, cnae, fap: digitado, anexoSimples }: Tributacao): EncargosPelaLei | null {
  const simples = regime === 'simples'
  // Null means there is no calculation for this regime, which differs from a result of zero;
  // callers must handle it.
  if (!simples && regime !== 'presumido' && regime !== 'real') return null
  const rat = ratDoCnae(cnae)
  const fap = fapQueVale(digitado)
  // This return comes before the pending points are gathered, so a missing CNAE or FAP raises
  // nothing when the rates are all zero anyway.
  if (simples && anexoSimples === 'I-III') return { ...DENTRO_DO_DAS, fap: fap.valor, pendencias: [] }

  // RAT 3 with FAP 1.2 gives 3.6. The total is then 20 + 3.6 + 5.8 = 29.4 outside Simples, and 20
  // + 3.6 = 23.6 in Simples Anexo IV.
  const ratAjustadoPct = quatroCasas(rat.valor * fap.valor)
  const terceirosPct = simples ? 0 : TERCEIROS_PCT
  // Outside Simples the first item is false, and values that were read leave undefined; flatMap
  // drops both and keeps the order annex, RAT, FAP.
  const pendencias = [simples && pendenciaDoAnexo(anexoSimples), rat.pendencia, fap.pendencia].flatMap(p => p || [])
  const seguro = `seguro de acidente (RAT ${pct(rat.valor)} × FAP ${fapEscrito(fap.valor)})`
  return {
    inssPatronalPct: quatroCasas(CPP_PCT + ratAjustadoPct + terceirosPct),
    cppPct: CPP_PCT,
    ratPct: rat.valor,
    fap: fap.valor,
    ratAjustadoPct,
    terceirosPct,
    estimado: pendencias.length > 0,
    pendencias,
    explicacao: simples
      ? `Simples Nacional, Anexo IV: o INSS da empresa (${pct(CPP_PCT)}) e o ${seguro} são pagos fora do DAS; as contribuições de terceiros são dispensadas.`
      : `INSS da empresa ${pct(CPP_PCT)} + ${seguro} + terceiros ${pct(terceirosPct)} (FPAS 515 — confirme o FPAS do CNPJ com o contador).`,
    fonte: simples
      ? 'LC 123/2006, art. 13, §3º, e art. 18, §5º-C; Lei 8.212/1991, art. 22, I e II'
      : 'Lei 8.212/1991, art. 22, I e II; Decreto 3.048/1999, art. 202 e Anexo V; eSocial, Tabela 04 (FPAS 515)',
  }
}
