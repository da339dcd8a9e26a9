/*
 * Builds the route table of the application from the screens the rooms hand over. Building it also
 * starts downloading the office when the address is already under "/app", before anything renders.
 * Most routes pass through one wrapper that adds an error boundary and a waiting screen, and the
 * protected ones put the session guard inside it. The login and the catch-all redirect stand
 * outside that wrapper.
 */
import { type ReactNode, Suspense } from 'react'
import type { RouteObject } from 'react-router'
import { TelasVigiadas } from '@/data/ui/janelas/TelasVigiadas'
import { ErrorBoundary } from '../erros/ErrorBoundary'
import { ForaDoEscritorio, RedirecionarInicio, RotaDoLogin, RotaProtegida, TelaInteira } from './guardas'
import { LugarEmConstrucao } from './LugarEmConstrucao'
import { CascaDoQuiosque, Escritorio } from './molduras'
import { baixarTela, type Lugares, type Salas, type Tela } from './salas'
import { TelaAberta } from './TelaAberta'
import { Esperando } from './telasDeBloqueio'

/** Quem já vem para o escritório recebe o pacote dele, e a tela do endereço, enquanto a sessão é conferida. */
function adiantarEscritorio(telas: Salas['telas']): void {
  // "/app/faturas/3" splits into "", "app", "faturas" and "3", so the key is "faturas"; a bare
  // "/app" leaves it empty and just the office itself is fetched.
  const [, lugar, chave = ''] = location.pathname.split('/')
  if (lugar !== 'app') return
  void baixarTela(Escritorio)
  // The key comes from the address, so an inherited name such as "toString" must not pass for a
  // screen.
  if (Object.hasOwn(telas, chave)) void baixarTela(telas[chave]!)
}

/** Num aparelho que ninguém vigia, a tela que falhou volta sozinha. */
const SOZINHA = { tentarSozinhoEmMs: 30_000 }

/**
 * The boundary has to stay outside Suspense: a lazy screen whose download fails throws while
 * rendering, and the boundary above catches it.
 */
const aberta = (path: string, element: ReactNode, vigia: { tentarSozinhoEmMs?: number } = {}): RouteObject => ({
  path,
  element: (
    <ErrorBoundary {...vigia}>
      <Suspense fallback={<Esperando />}>{element}</Suspense>
    </ErrorBoundary>
  ),
})
const protegida = (path: string, element: ReactNode, vigia?: { tentarSozinhoEmMs: number }): RouteObject =>
  aberta(path, <RotaProtegida>{element}</RotaProtegida>, vigia)

/** As rotas da casa e as que as salas trazem. */
export function rotasDe({ telas: doEscritorio, lugares, publicas = {} }: Salas): RouteObject[] {
  adiantarEscritorio(doEscritorio)
  // The portal is excluded because its screen needs an orgId, while the others are drawn without
  // props. The title is used just when no room fills the place.
  const lugar = (nome: Exclude<keyof Lugares, 'portal'>, titulo: string) => {
    const Desenho: Tela | undefined = lugares[nome]
    return Desenho ? <Desenho /> : <LugarEmConstrucao titulo={titulo} />
  }
  const quiosque = (nome: 'relogio' | 'relogioDeEventos', titulo: string) => (
    <CascaDoQuiosque>{lugar(nome, titulo)}</CascaDoQuiosque>
  )
  // React Router ranks paths by how specific they are, so "*" catches what nothing else matches,
  // wherever it stands in the list.
  const telas = [
    ...Object.entries(publicas).map(([caminho, Pagina]) => aberta(caminho, <Pagina />)),
    { path: '/login', element: <RotaDoLogin /> },
    aberta('/parear', lugar('parear', 'Parear este aparelho')),
    protegida('/app/*', <TelaAberta qual={Escritorio} espera={<Esperando />} />),
    protegida('/console/*', lugar('console', 'Console da plataforma')),
    protegida('/contador/*', lugar('contador', 'Área do contador')),
    protegida('/relogio/*', quiosque('relogio', 'Relógio de ponto'), SOZINHA),
    protegida('/evento-relogio/*', quiosque('relogioDeEventos', 'Check-in do evento'), SOZINHA),
    protegida('/meu-espelho', <ForaDoEscritorio>{lugar('meuEspelho', 'Meu espelho')}</ForaDoEscritorio>),
    protegida('/tv/:painel?', <TelaInteira chave="painel-tv">{lugar('painel', 'Painel TV')}</TelaInteira>, SOZINHA),
    // Sem guarda: um aparelho sem ninguém dentro também precisa achar o lugar dele.
    { path: '*', element: <RedirecionarInicio /> },
  ]
  // The parent has no path, so it adds nothing to the addresses and stays mounted while its
  // children change.
  return [{ element: <TelasVigiadas />, children: telas }]
}
