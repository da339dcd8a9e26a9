import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { APLICATIVO } from '@/sessao/ajustes'
import { ehSoDaTelevisao, ehSoDeEventos } from '@/sessao/permissoes/abas'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { ehBuildDaPortaria, ultimaRotaDoRelogio, vinculoDoAparelho } from '../aparelho/vinculo'

const SEM_VOLTA = new Set(['/', '/login', '/parear'])

/** Um caminho deste mesmo site, que não devolva a pessoa à entrada. */
export function voltaSegura(valor: unknown): string | null {
  if (typeof valor !== 'string' || !/^\/(?![/\\])[^\\\p{Cc}]*$/u.test(valor)) return null
  const caminho = valor.split(/[?#]/)[0]!.replace(/(.)\/+$/, '$1')
  return SEM_VOLTA.has(caminho) ? null : valor
}

export const TELA_DO_ESCRITORIO = '/app/dashboard'
export const ehBuildDeCampo = (): boolean => APLICATIVO === 'campo'
const APP_DE_EVENTOS = '/app/eventos-campo'

/** O console é da equipe da plataforma; com um cliente aberto para atendimento, ela fica nele. */
export const inicioDaEquipe = (isSuperAdmin: boolean, atendendo: boolean): string | null =>
  isSuperAdmin && !atendendo ? '/console' : null

const ABERTURAS_DO_CONTADOR = new Set(['/', '/app', '/app/', '/app/dashboard', '/app/campo', '/app/eventos-campo'])

/** A tela do escritório que o contador pediu e não pode abrir; nula quando só foi parar numa tela de abertura. */
export const telaNegadaAoContador = (caminho: string): string | null =>
  caminho.startsWith('/app') && !ABERTURAS_DO_CONTADOR.has(caminho) ? caminho : null

export const destinoDoContador = (voltarPara: unknown): string =>
  typeof voltarPara === 'string' && /^\/contador\/convite\/[\w-]{43}$/.test(voltarPara) ? voltarPara : '/contador'

interface Chegada {
  profile: PerfilDeUsuario | null
  isSuperAdmin: boolean
  atendendo: boolean
}

/** Onde a página abre para quem chega em "/". */
export function telaInicial({ profile, isSuperAdmin, atendendo }: Chegada): string {
  // As telas guardadas no perfil, e não as efetivas: quem as recebe de um grupo também é do escritório.
  const modulos = profile?.permissoes?.modulos ?? []
  if (ehBuildDeCampo()) return '/app/campo'
  if (ehSoDeEventos(modulos)) return APP_DE_EVENTOS
  if (ehSoDaTelevisao(modulos)) return '/tv'
  if (APLICATIVO === 'eventos') return APP_DE_EVENTOS
  const vinculo = vinculoDoAparelho()
  if (ehBuildDaPortaria()) return vinculo ? '/evento-relogio' : '/parear'
  if (ehAplicativoNativo()) {
    if (!vinculo) return '/parear'
    return ultimaRotaDoRelogio() ?? (vinculo.tipo === 'eventos' ? '/evento-relogio' : '/relogio')
  }
  return inicioDaEquipe(isSuperAdmin, atendendo) ?? TELA_DO_ESCRITORIO
}
