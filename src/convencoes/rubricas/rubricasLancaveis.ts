import type { Mes } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { ehInteiroPositivo } from '@/folha/lancamentos/naturezas'
import type { ClasseDeRubrica } from '@/folha/lancamentos/rubricaDoLancamento'
import { type DadosDaRubrica, type RubricaDaEmpresa, rubricaValeNaCompetencia } from './rubricaDaEmpresa'

export type ModoDaRubrica = 'horas' | 'dias' | 'quantidade' | 'percentual' | 'fixo' | 'informado'

/** A unidade, que é também o plural, e o seu singular. */
export const UNIDADES_DA_RUBRICA = { horas: 'hora', dias: 'dia', unidades: 'unidade' }

export interface CalculoDaRubrica {
  modo: ModoDaRubrica
  unidade: keyof typeof UNIDADES_DA_RUBRICA | null
  valorUnitarioCentavos: number | null
  percentualPadrao: number | null
  adicionalPct: number | null
}

/** Uma rubrica que a empresa liberou para lançar à mão; mora em `rubricasLancaveis`, nos parâmetros do DP. */
export interface RubricaLancavel extends Partial<CalculoDaRubrica> {
  empresaId: string
  codRubr: string
  ideTabRubr: string
  nome: string
  valorPadraoCentavos?: number
  motivosPadrao?: string[]
  recorrentePorPadrao?: boolean
  ligadaEm: string
  ligadaPor: string
}

export interface OpcaoDeLancamento extends CalculoDaRubrica {
  chave: string
  rotulo: string
  natureza: ClasseDeRubrica
  comoEntra: string
  rubrica: { codRubr: string; ideTabRubr: string; nome: string }
  valorPadraoCentavos: number | null
  motivosPadrao: string[]
  recorrentePorPadrao: boolean
}

export interface OpcoesDaEmpresa {
  opcoes: OpcaoDeLancamento[]
  /** Liberadas que não se podem lançar neste mês. */
  paradas: { rotulo: string; motivo: string }[]
}

const incide =
  (inss: string, irrf: string, fgts: string) =>
  ({ codIncCP, codIncIRRF, codIncFGTS }: DadosDaRubrica) =>
    codIncCP === inss && codIncIRRF === irrf && codIncFGTS === fgts

// Tabela 21 do eSocial: a verba que só transita pela folha (9) e as isenções (70 a 79, 700 e 701).
const SEM_IMPOSTO_DE_RENDA = /^(9|7\d|70[01])$/
const naoIncide = ({ codIncCP, codIncIRRF, codIncFGTS }: DadosDaRubrica) =>
  codIncCP === '00' && codIncFGTS === '00' && SEM_IMPOSTO_DE_RENDA.test(codIncIRRF ?? '')

const [VENCIMENTO, DESCONTO] = ['1', '2']

const CLASSES: readonly [ClasseDeRubrica, tipo: string, (dados: DadosDaRubrica) => boolean, comoEntra: string][] = [
  ['gratificacao', VENCIMENTO, incide('11', '11', '11'), 'Entra no salário: tem INSS, FGTS e imposto de renda'],
  ['premio', VENCIMENTO, incide('00', '11', '00'), 'Entra como prêmio: só imposto de renda (sem INSS e sem FGTS)'],
  [
    'descontoSalarial',
    DESCONTO,
    incide('11', '11', '11'),
    'Desconta do salário: reduz a base do INSS, do FGTS e do imposto de renda',
  ],
  ['reembolso', VENCIMENTO, naoIncide, 'Entra no líquido: sem INSS, FGTS ou imposto de renda'],
  [
    'descontoAvulso',
    DESCONTO,
    naoIncide,
    'Desconta do líquido: não mexe na base do INSS, do FGTS nem do imposto de renda',
  ],
]

type Classe = { lancavel: true; natureza: ClasseDeRubrica; comoEntra: string } | { lancavel: false; motivo: string }

/** Só se lança a mistura de incidências que a folha sabe calcular. */
export function classeDeLancamento(dados: DadosDaRubrica): Classe {
  if (dados.tpRubr !== VENCIMENTO && dados.tpRubr !== DESCONTO)
    return { lancavel: false, motivo: 'É uma rubrica informativa: ela não soma nem desconta no contracheque.' }
  const classe = CLASSES.find(([, tipo, combina]) => tipo === dados.tpRubr && combina(dados))
  if (classe) return { lancavel: true, natureza: classe[0], comoEntra: `${classe[3]}, como diz a rubrica.` }
  return {
    lancavel: false,
    motivo: `A folha ainda não calcula esta mistura de incidências: INSS ${dados.codIncCP || '—'}, IRRF ${dados.codIncIRRF || '—'}, FGTS ${dados.codIncFGTS || '—'}. Lançar por uma das classes de sempre declararia ao governo uma coisa e calcularia outra.`,
  }
}

export const ehPercentualDoSalario = (valor: unknown): valor is number =>
  typeof valor === 'number' && valor > 0 && valor <= 100

const INFORMADO: CalculoDaRubrica = {
  modo: 'informado',
  unidade: null,
  valorUnitarioCentavos: null,
  percentualPadrao: null,
  adicionalPct: null,
}

export function modoDeCalculo(liberada: Partial<CalculoDaRubrica>): CalculoDaRubrica {
  const { modo, unidade, adicionalPct, percentualPadrao } = liberada
  const valorUnitarioCentavos = ehInteiroPositivo(liberada.valorUnitarioCentavos)
    ? liberada.valorUnitarioCentavos
    : null
  if (modo === 'quantidade' && unidade && unidade in UNIDADES_DA_RUBRICA && valorUnitarioCentavos)
    return { ...INFORMADO, modo: unidade === 'dias' ? 'dias' : modo, unidade, valorUnitarioCentavos }
  if (modo === 'dias') return { ...INFORMADO, modo, unidade: 'dias', valorUnitarioCentavos }
  if (modo === 'horas') {
    const valido = !!adicionalPct && adicionalPct > 0 && adicionalPct <= 400
    return { ...INFORMADO, modo, unidade: 'horas', adicionalPct: valido ? adicionalPct : 0 }
  }
  if (modo === 'percentual')
    return { ...INFORMADO, modo, percentualPadrao: ehPercentualDoSalario(percentualPadrao) ? percentualPadrao : null }
  return modo === 'fixo' ? { ...INFORMADO, modo } : INFORMADO
}

type Codigo = Pick<DadosDaRubrica, 'codRubr' | 'ideTabRubr'>

export const mesmaRubrica = (a: Codigo, b: Codigo): boolean => a.codRubr === b.codRubr && a.ideTabRubr === b.ideTabRubr

const FORA_DA_TABELA: Classe = {
  lancavel: false,
  motivo: 'não está na tabela de rubricas desta competência (fora da vigência, desativada ou excluída)',
}

export function opcoesDeLancamento(
  tabelas: readonly RubricaDaEmpresa[],
  liberadas: readonly RubricaLancavel[] | undefined,
  empresaId: string,
  competencia: Mes,
): OpcoesDaEmpresa {
  const emVigor = tabelas.filter(
    linha =>
      linha.tipo === 'rubrica' &&
      linha.empresaId === empresaId &&
      !linha.desativada &&
      rubricaValeNaCompetencia(linha, competencia),
  )
  const daEmpresa: OpcoesDaEmpresa = { opcoes: [], paradas: [] }
  for (const liberada of liberadas ?? []) {
    if (liberada.empresaId !== empresaId) continue
    const { codRubr, ideTabRubr, valorPadraoCentavos, motivosPadrao = [] } = liberada
    const dados = emVigor.find(linha => mesmaRubrica(linha.dados, liberada))?.dados
    const nome = dados?.dscRubr || liberada.nome
    const rotulo = `${codRubr} — ${nome}`
    const classe = dados ? classeDeLancamento(dados) : FORA_DA_TABELA
    if (!classe.lancavel) {
      daEmpresa.paradas.push({ rotulo, motivo: classe.motivo })
      continue
    }
    daEmpresa.opcoes.push({
      chave: [empresaId, ideTabRubr, codRubr].join('|'),
      rotulo,
      natureza: classe.natureza,
      comoEntra: classe.comoEntra,
      rubrica: { codRubr, ideTabRubr, nome: nome.slice(0, 100) },
      valorPadraoCentavos: ehInteiroPositivo(valorPadraoCentavos) ? valorPadraoCentavos : null,
      motivosPadrao: motivosPadrao
        .map(motivo => motivo.trim())
        .filter(motivo => motivo.length >= 5)
        .slice(0, 12),
      recorrentePorPadrao: liberada.recorrentePorPadrao === true,
      ...modoDeCalculo(liberada),
    })
  }
  daEmpresa.opcoes.sort((a, b) => compararTexto(a.rotulo, b.rotulo))
  return daEmpresa
}
