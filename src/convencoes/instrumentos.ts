import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type ComPassado, naData } from '@/data/passado/passado'

export interface OrigemDoCadastro {
  como: 'manual' | 'biblioteca' | 'cadastros'
  /** O registro da biblioteca de que é cópia. */
  de?: string
  em: string
}

/** Coleção `sindicatos`. */
export interface Sindicato {
  id: string
  nome: string
  /** Os 14 números, ou vazio. */
  cnpj: string
  tipo: 'laboral' | 'patronal'
  categoria: string
  /** Sem municípios, o estado inteiro. */
  base: { uf: string; municipios: string[] }
  categoriaDiferenciada?: boolean
  origem?: OrigemDoCadastro
}

/** A empresa que segue o instrumento; cada uma aparece uma vez só. */
export interface AnexoDoInstrumento {
  empresaId: string
  instrumentoId: string
  /** É o da atividade preponderante da empresa. */
  preponderante: boolean
  justificativa: string | null
  em: string
  por?: string | null
}

/** Por que percentual se paga, no 12x36, a hora extra de domingo e feriado. */
export type FeriadoNo12x36 = 'como-dia-comum' | 'como-feriado'

export interface AdicionaisDaVersao {
  noturnoPercentual?: number | null
  /** Falso é a hora noturna de 60 minutos; nulo, a versão não trata dela. */
  horaNoturnaReduzida?: boolean | null
  horaExtraComumPct?: number | null
  horaExtraDomingoFeriadoPct?: number | null
  divisor12x36?: number | null
  feriado12x36?: FeriadoNo12x36 | null
}

export type TipoDeGarantia = 'pos-afastamento' | 'pos-ferias' | 'pre-aposentadoria' | 'outra'

export interface GarantiaDaConvencao {
  id: string
  tipo: TipoDeGarantia
  clausula?: string | null
  dias?: number | null
  afastamentoMinimoDias?: number | null
  meses?: number | null
  anosDeEmpresaMinimo?: number | null
  descricao?: string | null
  /** O nome do instrumento de que veio, quando as cláusulas são de mais de um. */
  deInstrumento?: string
}

/** Uma versão só rege os temas que traz. */
export interface Clausulas {
  beneficioPoliticaId?: string | null
  /** O registro da biblioteca de onde saem os pisos e a tabela de adicionais. */
  bibliotecaConvencaoId?: string | null
  reajuste?: { percentual?: number | null } | null
  adicionais?: AdicionaisDaVersao | null
  estabilidades?: GarantiaDaConvencao[]
  observacoes?: string[]
}

/** Para quem um acordo vale dentro das empresas que o assinaram; a lista vazia não restringe. */
export interface Abrangencia {
  funcoes: string[]
  postoIds: string[]
}

export interface VersaoDoInstrumento {
  id: string
  vigenteDe: Dia
  vigenteAte: Dia
  /** Só a ativa conta. */
  situacao: 'rascunho' | 'ativa'
  clausulas?: Clausulas
  abrangencia?: Abrangencia | null
}

/** Coleção `instrumentos`: convenção, acordo de empresa ou sentença normativa. */
export interface Instrumento extends ComPassado {
  id: string
  tipo: 'CCT' | 'ACT' | 'sentenca'
  nome: string
  categoria: string
  sindicatoLaboralId: string
  sindicatoPatronalId?: string | null
  /** As empresas que assinaram o acordo. */
  empresaIds?: string[]
  anexos?: AnexoDoInstrumento[]
  /** Os postos que o escolheram onde mais de uma convenção cobre o município. */
  postosQueEscolheram?: string[]
  dataBaseMes?: number | null
  registroMediador?: string | null
  versoes?: VersaoDoInstrumento[]
  /** A que já deu alguma coisa a alguém apaga-se de um dia em diante, e fica no cadastro para os dias de antes. */
  apagada?: boolean
  origem?: OrigemDoCadastro
}

type ComVersoes = Pick<Instrumento, 'versoes' | 'apagada' | 'anteriores'>

export const apagadaEm = (instrumento: ComVersoes, dia: Dia): boolean => naData(instrumento, dia).apagada === true

/** Ainda que a tenham restaurado. */
export const jaSeApagou = ({ apagada, anteriores = [] }: ComVersoes): boolean =>
  apagada === true || anteriores.some(({ campo }) => campo === 'apagada')

/** O dia de que está apagada, para quem lê o porquê num outro; nulo se não está, ou se sempre esteve. */
export function apagadaDesde(instrumento: ComVersoes, dia: Dia): Dia | null {
  if (!apagadaEm(instrumento, dia)) return null
  const fim = instrumento.anteriores?.findLast(({ campo, ate }) => campo === 'apagada' && ate < dia)?.ate
  return fim ? somarDias(fim, 1) : null
}

const ativasDe = ({ versoes }: ComVersoes) => (versoes ?? []).filter(({ situacao }) => situacao === 'ativa')

/** De duas ativas que se sobrepõem vale a que começou depois: é a renegociada. */
export const versaoVigente = (instrumento: ComVersoes, dia: Dia): VersaoDoInstrumento | null =>
  ativasDe(instrumento)
    .filter(({ vigenteDe, vigenteAte }) => vigenteDe <= dia && dia <= vigenteAte && !apagadaEm(instrumento, dia))
    .sort((a, b) => b.vigenteDe.localeCompare(a.vigenteDe))[0] ?? null

export const ultimaVersaoVencida = (instrumento: ComVersoes, dia: Dia): VersaoDoInstrumento | null =>
  ativasDe(instrumento)
    .filter(({ vigenteAte }) => vigenteAte < dia)
    .sort((a, b) => b.vigenteAte.localeCompare(a.vigenteAte))[0] ?? null

export function validarVigenciaDaVersao({ vigenteDe, vigenteAte }: Partial<VersaoDoInstrumento>): string[] {
  if (!ehDiaIso(vigenteDe)) return ['Informe o início da vigência.']
  if (!ehDiaIso(vigenteAte))
    return ['Informe o fim da vigência — instrumento coletivo não vale por tempo indeterminado (CLT 614 §3º).']
  if (vigenteAte < vigenteDe) return ['O fim da vigência é antes do início.']
  const limite = `${Number(vigenteDe.slice(0, 4)) + 2}${vigenteDe.slice(4)}`
  return vigenteAte > limite
    ? [
        `A vigência passa de 2 anos (de ${diaBr(vigenteDe)} a ${diaBr(vigenteAte)}): a CLT (art. 614 §3º) não permite — cadastre como duas versões.`,
      ]
    : []
}

export type SituacaoDoInstrumento = 'vigente' | 'vence-logo' | 'vencida' | 'rascunho' | 'sem-versao' | 'apagada'

export const ROTULOS_DA_SITUACAO_DO_INSTRUMENTO: Record<SituacaoDoInstrumento, string> = {
  vigente: 'Vigente',
  'vence-logo': 'Vence em até 45 dias',
  vencida: 'Vencida, sem a nova',
  rascunho: 'Só rascunho',
  'sem-versao': 'Sem versão',
  apagada: 'Apagada',
}

const DIAS_DE_AVISO = 45

export function situacaoDoInstrumento(instrumento: ComVersoes, dia: Dia): SituacaoDoInstrumento {
  if (apagadaEm(instrumento, dia)) return 'apagada'
  if (!instrumento.versoes?.length) return 'sem-versao'
  const ativas = ativasDe(instrumento)
  if (ativas.length === 0) return 'rascunho'
  const vigente = versaoVigente(instrumento, dia)
  if (!vigente) return 'vencida'
  const temSucessora = ativas.some(({ vigenteDe }) => vigenteDe > vigente.vigenteAte)
  return !temSucessora && vigente.vigenteAte <= somarDias(dia, DIAS_DE_AVISO) ? 'vence-logo' : 'vigente'
}
