/*
 * Supports the 2027 change to CBS and IBS in two ways: avisosDaReforma lists settings that still
 * need attention, and estimativaCbsIbs2027 estimates how much tax a contract would absorb at an
 * unchanged price. Both start from osQueChegamA2027, which keeps the contracts still running after
 * the change. Rates are handled in integer parts per million and converted to percentages for
 * display. Nothing here writes data.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { cnaeDaEmpresa } from '@/cadastro/empresas/cnaeDaEmpresa'
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { percentualDoPpm, valorDaChave } from '@/data/base/valorDaChave'
import type { Dia } from '@/data/calendario/dias'
import { desdeQuandoVale } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { aplicarAliquota } from '@/data/texto/numeros'
import { contratosAteOEncerramento, type EncerramentoDeContrato } from '../contratos/contratoSituacao'
import { aliquotasIbsCbsDoAno, semPisCofins } from '../retencoes/parametrosLegais'
import { type ComRegra, regraDoContrato } from '../retencoes/regra'
import type { Contrato } from '../tipos'
import { familiaDoCnae } from './familias'

/** Do último trimestre de 2026 até o assunto perder a razão de ser. */
const PRIMEIRO_DIA_DOS_AVISOS = '2026-10-01'
/**
 * Last day, inclusive, for each notice. The keys also type avisoEmCartaz, so a new notice cannot
 * be asked about without an end date here.
 */
const ULTIMO_DIA = { pcc: '2027-12-31', cbs: '2027-12-31', fap: '2027-02-28', estimativa: '2027-06-30' }

export const avisoEmCartaz = (aviso: keyof typeof ULTIMO_DIA, hoje: Dia): boolean =>
  hoje >= PRIMEIRO_DIA_DOS_AVISOS && hoje <= ULTIMO_DIA[aviso]

const emPpm = (pct: number) => Math.round(pct * 10_000)

interface Carteira {
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  empresas: readonly Empresa[]
}

/**
 * The status alone is not enough: a contract with a confirmed closing can still read 'Ativo', so
 * contratosAteOEncerramento runs first. No end date counts as continuing, while one ending on
 * 2026-12-31 is left out.
 */
const osQueChegamA2027 = ({ contratos, encerramentos }: Carteira): Contrato[] =>
  contratosAteOEncerramento(contratos, encerramentos).filter(
    ({ status, vigenciaFim }) => status === 'Ativo' && (!vigenciaFim || semPisCofins(vigenciaFim)),
  )

/**
 * Falls back to the id when both number and description are empty.
 */
export const rotuloNaReforma = ({ id, numero, descricao }: Contrato): string =>
  [numero, descricao].filter(Boolean).join(' · ') || id

/** A alíquota digitada que continuaria a valer depois da virada; nula quando não há o que mudar. */
export function pccDigitado(comRegra: ComRegra | undefined): number | null {
  const regra = regraDoContrato(comRegra)
  if (!regra?.pccRetido || regra.orgaoFederal || regra.pccPela === 'lei') return null
  // A typed 1% already equals the CSLL that remains after the change, so there is nothing to warn
  // about. Comparing rounded ppm avoids floating-point noise.
  return emPpm(regra.pccPct) === emPpm(1) ? null : regra.pccPct
}

function jaTemOFapDe2027(empresa: Empresa): boolean {
  const desde = desdeQuandoVale(empresa, 'fap')
  // SEMPRE means no earlier value is recorded, so the FAP cannot be told apart from an old one. A
  // value that replaced another in November 2026 also counts as outdated.
  return desde !== SEMPRE && desde >= '2027-01-01'
}

export function avisosDaReforma(
  dados: Carteira & { hoje: Dia; retencoesDoAmbiente?: ComRegra['retencoes']; cbsPct2027?: number | null },
) {
  const { hoje, retencoesDoAmbiente, cbsPct2027 } = dados
  const ativo = avisoEmCartaz('pcc', hoje)
  // Each notice has its own window: an expired one yields an empty list, null or false, so the
  // shape stays the same. A missing, zero or unreadable CBS rate counts as having no number.
  return {
    ativo,
    contratosComPcc: (ativo ? osQueChegamA2027(dados) : []).flatMap(contrato => {
      const pct = pccDigitado(contrato)
      return pct === null ? [] : { id: contrato.id, rotulo: rotuloNaReforma(contrato), pct }
    }),
    ambienteComPcc: ativo ? pccDigitado({ retencoes: retencoesDoAmbiente }) : null,
    cbsSemNumero: avisoEmCartaz('cbs', hoje) && !(Number(cbsPct2027) > 0),
    fapDe2026: (avisoEmCartaz('fap', hoje) ? dados.empresas : []).flatMap(empresa => {
      // This ativo is the company's flag and hides the outer one; undefined counts as active. The
      // text check is needed because Number('') is 0, while a typed FAP of 0 must still be listed.
      const { id, nome, fap, ativo } = empresa
      const falta =
        ativo !== false && String(fap ?? '').trim() && Number.isFinite(Number(fap)) && !jaTemOFapDe2027(empresa)
      return falta ? { id, nome: nome || id, fap: Number(fap) } : []
    }),
  }
}

function aliquotaCbs2027(baseLegal?: BaseParaCalculo) {
  const { cbsPct } = aliquotasIbsCbsDoAno(2027, baseLegal)
  // A rate already set for 2027 wins, and the reference and reduction then stay null because they
  // played no part.
  if (cbsPct !== null) return { ppm: emPpm(cbsPct), estimada: false, referenciaPpm: null, reducaoPpm: null }
  const referenciaPpm = valorDaChave('reforma.cbs.aliquota_referencia_2027_tcu', baseLegal)
  const reducaoPpm = valorDaChave('reforma.cbs.reducao_2027_2028', baseLegal)
  // For example, 91_000 − 1_000 = 90_000 ppm, or 9%. Math.max passes NaN through, so a missing
  // figure ends as null and not as a rate of zero.
  const ppm = Math.max(0, referenciaPpm - reducaoPpm)
  return Number.isNaN(ppm) ? null : { ppm, estimada: true, referenciaPpm, reducaoPpm }
}

function aliquotasDaEstimativa(baseLegal?: BaseParaCalculo) {
  const ler = (chave: string) => valorDaChave(chave, baseLegal)
  const { ibsUfPct, ibsMunPct } = aliquotasIbsCbsDoAno(2027, baseLegal)
  // Missing rates become NaN instead of null, so a single finiteness check in estimativaCbsIbs2027
  // covers the five of them.
  return {
    cbs: aliquotaCbs2027(baseLegal)?.ppm ?? Number.NaN,
    ibs: ibsUfPct === null || ibsMunPct === null ? Number.NaN : emPpm(ibsUfPct + ibsMunPct),
    iss: ler('iss.aliquota.maxima'),
    cumulativo: ler('federal.pis.cumulativo_pct') + ler('federal.cofins.cumulativa_pct'),
    naoCumulativo: ler('federal.pis.nao_cumulativo_pct') + ler('federal.cofins.nao_cumulativa_pct'),
  }
}

/**
 * For 1_000_000 centavos with 5% ISS the base is 950_000. CBS at 9% is 85_500 and IBS at 0.1% is
 * 950; less 36_500 of cumulative PIS/COFINS, 49_950 is absorbed. At the non-cumulative 9.25% the
 * result is −6_050, a saving.
 */
function estimarContrato(contrato: Contrato, empresa: Empresa, ppm: ReturnType<typeof aliquotasDaEstimativa>) {
  const sobre = (centavos: number, taxa: number) => aplicarAliquota(centavos, taxa, 'metade_para_cima')!
  // The caller must have filtered out contracts without a positive monthly value.
  const valorMensalCentavos = Math.round(contrato.valorMensalCentavos!)
  // Security companies stay cumulative even under lucro real, so the CNAE is consulted when the
  // regime is not presumido.
  const cumulativo = empresa.regimeTributario === 'presumido' || familiaDoCnae(cnaeDaEmpresa(empresa)) === 'vigilancia'
  const pisCofinsCentavos = sobre(valorMensalCentavos, cumulativo ? ppm.cumulativo : ppm.naoCumulativo)
  // CBS and IBS are charged on the value without ISS, whereas PIS/COFINS above used the full
  // value.
  const base = valorMensalCentavos - sobre(valorMensalCentavos, ppm.iss)
  const cbsCentavos = sobre(base, ppm.cbs)
  const ibsCentavos = sobre(base, ppm.ibs)
  return {
    id: contrato.id,
    rotulo: rotuloNaReforma(contrato),
    empresa: empresa.nome || '',
    valorMensalCentavos,
    pisCofinsCentavos,
    cbsCentavos,
    ibsCentavos,
    absorvidoCentavos: cbsCentavos + ibsCentavos - pisCofinsCentavos,
    fim: contrato.vigenciaFim || null,
  }
}

export type EstimativaDaReforma = ReturnType<typeof estimativaCbsIbs2027>

/** Quanto a mais de tributo cada contrato deixa na empresa por mês, se o preço não mudar. */
export function estimativaCbsIbs2027(carteira: Carteira, baseLegal?: BaseParaCalculo) {
  const cbs = aliquotaCbs2027(baseLegal)
  const ppm = aliquotasDaEstimativa(baseLegal)
  // If an id repeats, the last company wins.
  const empresas = new Map(carteira.empresas.map(empresa => [empresa.id, empresa]))
  const empresaDo = (contrato: Contrato) => empresas.get(contrato.empresaId ?? '')
  const considerados = osQueChegamA2027(carteira).filter(um => Number(um.valorMensalCentavos) > 0)
  // A contract whose company is missing or has no regime falls under ''. Passing 'presumido' and
  // 'real' therefore guarantees that the company exists, which the assertion in the map below
  // relies on.
  const nosRegimes = (...regimes: string[]) =>
    considerados.filter(um => regimes.includes(empresaDo(um)?.regimeTributario ?? ''))
  // One missing rate empties the list, since a partial sum would mislead; the counts by regime are
  // still returned. The largest absorbed amount comes first, with ties ordered by label.
  const contratos = (Object.values(ppm).every(Number.isFinite) ? nosRegimes('presumido', 'real') : [])
    .map(contrato => estimarContrato(contrato, empresaDo(contrato)!, ppm))
    .sort((a, b) => b.absorvidoCentavos - a.absorvidoCentavos || compararTexto(a.rotulo, b.rotulo))
  const emPct = (valor: number | null | undefined) => (Number.isFinite(valor) ? percentualDoPpm(valor!) : null)
  return {
    contratos,
    absorvidoNoMesCentavos: contratos.reduce((soma, { absorvidoCentavos }) => soma + absorvidoCentavos, 0),
    cbsPct: emPct(cbs?.ppm),
    cbsEstimada: cbs?.estimada ?? false,
    referenciaTcuPct: emPct(cbs?.referenciaPpm),
    reducaoPct: emPct(cbs?.reducaoPpm),
    ibsPct: emPct(ppm.ibs),
    issPctConsiderado: emPct(ppm.iss),
    doSimples: nosRegimes('simples').length,
    semRegime: nosRegimes('').map(rotuloNaReforma),
  }
}
