import {
  ajustesDaCentral,
  alcancesDaCentral,
  CHAVE_DA_ALIQUOTA_DO_PCC,
  chaveDoSelo,
  entraNaTrava,
  gerenciadoPelaCentral,
  inventarioDaCentral,
  type MapeamentoDeCampo,
  type NomeDoAlcance,
} from '@/data/contador/mapeamentos'
import { entradaDoMapa, type SeloDaCentral, seloDoRegistro } from '@/data/contador/seloDoCampo'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { ehHerdado, escoposEmJogo, type ValoresDoDia } from '@/data/contador/vigencia'
import { camposParaOValor, lerCampo, type RegistroGerenciado } from './traducoes'

export interface RegistroNoAlcance {
  alcance: NomeDoAlcance
  empresaId: string
  registro: RegistroGerenciado
}

export type EntradaDireta = MapeamentoDeCampo & { chave: string }

export const ENTRADAS_DIRETAS: readonly EntradaDireta[] = inventarioDaCentral.flatMap(entrada =>
  entrada.derivacao.tipo === 'direta' && entraNaTrava(entrada) ? { ...entrada, chave: entrada.derivacao.chave } : [],
)

export const entradasDoAlcance = (alcance: NomeDoAlcance): EntradaDireta[] =>
  ENTRADAS_DIRETAS.filter(entrada => entrada.alcance === alcance)

export function estaEmAberto(alcance: NomeDoAlcance, registro: RegistroGerenciado): boolean {
  const { emAberto } = alcancesDaCentral[alcance]
  return !emAberto || emAberto.valores.includes(registro[emAberto.campo] as string)
}

/** Como o contador, que não lê o registro, o reconhece. */
export function nomeDoRegistro({ alcance, registro }: RegistroNoAlcance): string {
  const { id, nome, numero, titulo } = registro
  if (alcancesDaCentral[alcance].doc) return 'Retenções padrão'
  if (alcance === 'empresas') return `Empresa ${nome ?? id}`
  if (alcance === 'contratos') return `Contrato ${numero ?? id}`
  return `${alcance === 'propostas' ? 'Proposta' : 'Planilha'} ${numero ?? titulo ?? id}`
}

export interface CampoDoRegistro {
  entrada: EntradaDireta
  selo: SeloDaCentral | null
  vigente: ValorDoContador | null
  /** O contador publicou também a alíquota. */
  comAliquota: boolean
}

export function camposDoRegistro(alvo: RegistroNoAlcance, valores: ValoresDoDia): CampoDoRegistro[] {
  const { alcance, empresaId, registro } = alvo
  const escopos =
    alcance === 'contratos'
      ? escoposEmJogo(empresaId, lerCampo(registro, 'fiscal.servicoId') as string | null, registro.id)
      : escoposEmJogo(empresaId)
  const comAliquota = valores(CHAVE_DA_ALIQUOTA_DO_PCC, escopos) !== null
  return entradasDoAlcance(alcance).map(entrada => ({
    entrada,
    selo: seloDoRegistro(registro, entrada.campo),
    vigente: valores(entrada.chave, escopos),
    comAliquota,
  }))
}

/** Como quando a equipe marca o tributo: a alíquota que o contrato guardava sem a usar continuaria igual quando a lei mudasse. */
const pelaLeiDoDia = (registro: RegistroGerenciado, { entrada, vigente, comAliquota }: CampoDoRegistro) =>
  entrada.campo === 'retencoes.pccRetido' &&
  vigente?.valor === true &&
  !comAliquota &&
  lerCampo(registro, entrada.campo) !== true &&
  lerCampo(registro, 'retencoes.pccPela') === null

/** Sem valor publicado, o campo volta à lei ou ao que guardava antes da Central. Nulo apaga. */
export function dadosDoCampo(registro: RegistroGerenciado, campo: CampoDoRegistro): Record<string, unknown> {
  const { entrada, selo, vigente } = campo
  if (vigente || entrada.segueALei)
    return {
      ...camposParaOValor(entrada, registro, vigente?.valor ?? null),
      ...(pelaLeiDoDia(registro, campo) && { 'retencoes.pccPela': 'lei' }),
    }
  const anterior = selo?.anterior ?? null
  return anterior === lerCampo(registro, entrada.campo) ? {} : { [entrada.campo]: anterior }
}

/** O que ficou fechado enquanto a trava esteve fora não entrou na conferência da volta, e o selo dele pode mentir. */
export function escapouDaTrava({ alcance, registro }: RegistroNoAlcance, campo: CampoDoRegistro): boolean {
  if (campo.selo?.estado === 'congelado') return true
  const aceito = entradasDoAlcance(alcance).some(
    outra => outra.chave === campo.entrada.chave && entradaDoMapa(registro, ajustesDaCentral, outra.campo),
  )
  return !aceito && Object.keys(dadosDoCampo(registro, campo)).length > 0
}

/** O selo do valor em vigor, e o fim do ajuste que valia contra o anterior. */
export function selosDoCampo(registro: RegistroGerenciado, campo: CampoDoRegistro): Record<string, unknown> {
  const { entrada, selo, vigente } = campo
  const nome = chaveDoSelo(entrada.campo)
  const novo: SeloDaCentral | null = vigente && {
    estado: ehHerdado(vigente) ? 'herdado' : 'publicado',
    em: vigente.vigencia.inicio,
    valorId: vigente.id,
    anterior: selo ? (selo.anterior ?? null) : lerCampo(registro, entrada.campo),
  }
  return {
    [`${gerenciadoPelaCentral}.${nome}`]: novo,
    ...(entradaDoMapa(registro, ajustesDaCentral, entrada.campo) ? { [`${ajustesDaCentral}.${nome}`]: null } : {}),
  }
}
