import { novoId } from '@nuvem/comum/caminhos'
import { APLICATIVO } from '@/sessao/ajustes'
import { guardarNoAparelho, lerDoAparelho } from './guardados'

/** O pareamento que este aparelho guarda. */
export interface PareamentoDoAparelho {
  dispositivoId: string
  tipo: 'ponto' | 'eventos'
  nome?: string
  clienteId?: string | null
  clienteNome?: string | null
  eventoLocalNome?: string | null
  orgNome?: string | null
}

const CHAVES = {
  vinculo: 'tarvo.vinculo',
  aparelho: 'tarvo.aparelho',
  segredo: 'tarvo.segredoDoAparelho',
  aviso: 'tarvo.avisoDoPareamento',
  rota: 'tarvo.rotaDoRelogio',
} as const

export function vinculoDoAparelho(): PareamentoDoAparelho | null {
  try {
    const vinculo: Partial<PareamentoDoAparelho> | null = JSON.parse(lerDoAparelho(CHAVES.vinculo) ?? 'null')
    return vinculo?.dispositivoId
      ? { ...vinculo, dispositivoId: vinculo.dispositivoId, tipo: vinculo.tipo === 'eventos' ? 'eventos' : 'ponto' }
      : null
  } catch {
    return null
  }
}

/** Pareado de novo, o aparelho pode ter passado de relógio a porta de evento: a última rota é do pareamento. */
export function guardarVinculoDoAparelho(vinculo: PareamentoDoAparelho | null): void {
  guardarNoAparelho(CHAVES.vinculo, vinculo && JSON.stringify(vinculo))
  guardarNoAparelho(CHAVES.rota, null)
}

function feitoUmaVez(chave: string, tamanho?: number): string {
  const guardado = lerDoAparelho(chave)
  if (guardado) return guardado
  const novo = novoId(tamanho)
  guardarNoAparelho(chave, novo)
  return novo
}

/** O id deste aparelho em `aparelhos`: feito na primeira vez e guardado nele. */
export const idDoAparelhoLocal = (): string => feitoUmaVez(CHAVES.aparelho)
/** Vai em cada leitura de uma ronda ou de uma rota: basta para distinguir os telefones de uma pessoa. */
export const marcaDoAparelho = (): string => idDoAparelhoLocal().slice(0, 6)
/** Nunca sai do aparelho: o servidor só conhece o resumo. */
export const segredoDoAparelho = (): string => feitoUmaVez(CHAVES.segredo, 43)

/** O que a tela de pareamento diz a quem chega nela. */
export const avisarNoPareamento = (texto: string): void => guardarNoAparelho(CHAVES.aviso, texto)
export const haAvisoDoPareamento = (): boolean => lerDoAparelho(CHAVES.aviso) !== null

export function tomarAvisoDoPareamento(): string | null {
  const aviso = lerDoAparelho(CHAVES.aviso)
  guardarNoAparelho(CHAVES.aviso, null)
  return aviso
}

export const lembrarRotaDoRelogio = (rota: string): void => guardarNoAparelho(CHAVES.rota, rota)
export const ultimaRotaDoRelogio = (): string | null => lerDoAparelho(CHAVES.rota)

export const ehBuildDaPortaria = (): boolean => APLICATIVO === 'portaria'

const ROTAS_DE_APARELHO = /^\/(?:relogio|evento-relogio|meu-espelho)(?:\/|$)/

/** Um aparelho de bater ponto volta a se parear; uma pessoa entra com a senha dela. */
export const rotaDeEntradaDoAparelho = (onde: {
  rota: string
  ehAparelho: boolean
  temBinding: boolean
}): '/parear' | '/login' =>
  ROTAS_DE_APARELHO.test(onde.rota) || (onde.ehAparelho && onde.temBinding) ? '/parear' : '/login'
