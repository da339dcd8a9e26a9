import { novoId } from '@nuvem/comum/caminhos'
import { APLICATIVO } from '@/sessao/ajustes'

/** O pareamento que este aparelho guarda. */
export interface VinculoDoAparelho {
  dispositivoId: string
  tipo: 'ponto' | 'eventos'
}

const CHAVES = {
  vinculo: 'tarvo.vinculo',
  aparelho: 'tarvo.aparelho',
  aviso: 'tarvo.avisoDoPareamento',
  rota: 'tarvo.rotaDoRelogio',
} as const

/** Sem armazenamento (janela privada), o que se guardou vale até fechar a página. */
const naMemoria = new Map<string, string>()

function ler(chave: string): string | null {
  try {
    return localStorage.getItem(chave)
  } catch {
    return naMemoria.get(chave) ?? null
  }
}

function guardar(chave: string, valor: string | null): void {
  try {
    if (valor === null) localStorage.removeItem(chave)
    else localStorage.setItem(chave, valor)
  } catch {
    if (valor === null) naMemoria.delete(chave)
    else naMemoria.set(chave, valor)
  }
}

export function vinculoDoAparelho(): VinculoDoAparelho | null {
  try {
    const vinculo: Partial<VinculoDoAparelho> | null = JSON.parse(ler(CHAVES.vinculo) ?? 'null')
    return vinculo?.dispositivoId
      ? { dispositivoId: vinculo.dispositivoId, tipo: vinculo.tipo === 'eventos' ? 'eventos' : 'ponto' }
      : null
  } catch {
    return null
  }
}

export const guardarVinculoDoAparelho = (vinculo: VinculoDoAparelho | null): void =>
  guardar(CHAVES.vinculo, vinculo && JSON.stringify(vinculo))

/** O id deste aparelho em `aparelhos`: feito na primeira vez e guardado nele. */
export function idDoAparelhoLocal(): string {
  const guardado = ler(CHAVES.aparelho)
  if (guardado) return guardado
  const id = novoId()
  guardar(CHAVES.aparelho, id)
  return id
}

/** O que a tela de pareamento diz a quem chega nela. */
export const avisarNoPareamento = (texto: string): void => guardar(CHAVES.aviso, texto)
export const haAvisoDoPareamento = (): boolean => ler(CHAVES.aviso) !== null

export function tomarAvisoDoPareamento(): string | null {
  const aviso = ler(CHAVES.aviso)
  guardar(CHAVES.aviso, null)
  return aviso
}

export const lembrarRotaDoRelogio = (rota: string): void => guardar(CHAVES.rota, rota)
export const ultimaRotaDoRelogio = (): string | null => ler(CHAVES.rota)

export const ehBuildDaPortaria = (): boolean => APLICATIVO === 'portaria'

const ROTAS_DE_APARELHO = /^\/(?:relogio|evento-relogio|meu-espelho)(?:\/|$)/

/** Um aparelho de bater ponto volta a se parear; uma pessoa entra com a senha dela. */
export const rotaDeEntradaDoAparelho = (onde: {
  rota: string
  ehAparelho: boolean
  temBinding: boolean
}): '/parear' | '/login' =>
  ROTAS_DE_APARELHO.test(onde.rota) || (onde.ehAparelho && onde.temBinding) ? '/parear' : '/login'
