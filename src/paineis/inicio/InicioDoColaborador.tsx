/*
 * Home screen of an employee: shortcuts to what they can do, today's punches and the latest
 * notices. InicioDoColaborador queries both collections, orders the documents and gives them to
 * Lista, which decides between error, loading, empty text and rows. A profile without
 * funcionarioId gets neither the punch card nor the punch shortcut, and its punch query points at
 * no collection. The shortcuts also depend on the role's permissions.
 */
import { onde } from '@nuvem/cliente/banco'
import { Clock, Megaphone, ScanFace, Smartphone } from 'lucide-react'
import type { ReactNode } from 'react'
import { diaNoFuso, limitesDoPeriodo, paraMs } from '@/data/calendario/fuso'
import { horaComSegundos } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { EtiquetaDeLocal } from '@/ponto/conferir/EtiquetaDeLocal'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'

/**
 * The cut comes after sorting newest first: with five notices the two oldest are left out. A
 * notice without a readable date counts as 0 and sinks to the end.
 */
const AVISOS_A_VISTA = 3

const Apagado = ({ children }: { children: ReactNode }) => <p className="text-sm text-slate-600">{children}</p>

/**
 * leitura supplies only the loading and error state, while itens is what the caller has already
 * filtered and sorted. The empty text therefore follows itens: a day holding only disregarded
 * punches reads as empty.
 */
interface PropsDaLista<T> {
  leitura: RespostaDaColecao<T>
  vazio: string
  itens: readonly T[]
  linha: (item: T) => ReactNode
}

/** Sem a resposta não se diz que não há nada. */
function Lista<T extends { id: string }>({ leitura, vazio, itens, linha }: PropsDaLista<T>) {
  // Error is tested first, then loading, and only then emptiness, because an unanswered read also
  // has no items.
  const { carregando, erro } = estadoDasLeituras(leitura)
  if (erro) return <Apagado>{erro}</Apagado>
  if (carregando) return <Esqueleto />
  if (!itens.length) return <Apagado>{vazio}</Apagado>
  return (
    <ul className="divide-y divide-slate-200 text-sm">
      {itens.map(item => (
        <li key={item.id} className="py-2">
          {linha(item)}
        </li>
      ))}
    </ul>
  )
}

const BOTAO = 'flex min-h-14 flex-1 basis-60 items-center justify-center gap-2 rounded-md border px-4 font-semibold '
/**
 * The transparent border keeps this button the same size as the outlined one.
 */
const PRINCIPAL = `${BOTAO} border-transparent bg-marca-600 text-white hover:bg-marca-700`
const O_OUTRO = `${BOTAO} border-slate-300 bg-white text-slate-900 hover:bg-slate-50`

/** O que a pessoa veio fazer, antes do que veio ler. */
function OQueFazer() {
  const { profile, role, permissoes } = useAuth()
  const abreOApp = podeAbrir(role, 'campo', permissoes)
  // Permission alone is not enough: a punch needs an employee record to belong to. When the app
  // shortcut is absent this one takes the main style, so the first button shown is the highlighted
  // one.
  const batePonto = !!profile?.funcionarioId && podeAbrir(role, 'ponto-celular', permissoes)
  // With neither shortcut the nav has no children, and empty:hidden removes it from the layout.
  return (
    <nav aria-label="O que fazer" className="flex max-w-2xl flex-wrap gap-3 empty:hidden">
      {abreOApp && (
        <LinkDeRota to="/app/campo" className={PRINCIPAL}>
          <Smartphone aria-hidden size={18} /> Abrir o App de Campo
        </LinkDeRota>
      )}
      {batePonto && (
        <LinkDeRota to="/app/ponto-celular" className={abreOApp ? O_OUTRO : PRINCIPAL}>
          <ScanFace aria-hidden size={18} /> Bater ponto
        </LinkDeRota>
      )}
    </nav>
  )
}

export function InicioDoColaborador() {
  const { profile } = useAuth()
  // O telefone do posto é de todos, e não tem um ponto seu.
  const ficha = profile?.funcionarioId
  const temServidor = useTemServidor()
  // Derived from useAgora on each render instead of being fixed at mount, so the query range moves
  // on when that clock reaches a new day.
  const hoje = diaNoFuso(useAgora())
  // The same day at both ends gives the bounds of one whole day in the business time zone, to
  // compare with stored instants.
  const { de, ate } = limitesDoPeriodo({ de: hoje, ate: hoje })
  // A hook cannot be called conditionally, so a user without a record passes semColecao instead of
  // skipping the read. The empty fallback in the filter only fills the argument in that case.
  const pontos = useCollection(
    ficha ? 'pontos' : semColecao,
    onde('funcionarioId', '==', ficha ?? ''),
    onde('data', '>=', de),
    onde('data', '<=', ate),
  )
  const avisos = useCollection('avisos')
  // Punches run from earliest to latest. Their filter returns a new array, so the in-place sort
  // leaves the read's own data untouched; the notices have no filter and use toSorted for the same
  // reason. When the server is out of reach, an empty punch list says that nothing can be known,
  // not that nothing was punched.
  return (
    <Pagina>
      <TituloDaPagina
        titulo={`Olá, ${profile?.nome || 'Colaborador'}!`}
        subtitulo={ficha ? 'O seu ponto de hoje e os avisos da empresa.' : 'Os avisos da empresa.'}
      />
      <OQueFazer />
      <div className="grid gap-4 lg:grid-cols-2">
        {ficha && (
          <Cartao>
            <CartaoTitulo>
              <Clock aria-hidden size={16} className="inline align-[-3px] text-slate-500" /> Seu Ponto Hoje
            </CartaoTitulo>
            <Lista
              leitura={pontos}
              vazio={temServidor ? 'Nenhum ponto batido hoje.' : 'Sem conexão, não dá para saber do seu ponto de hoje.'}
              itens={pontos.data
                .filter(({ desconsiderada }) => !desconsiderada)
                .sort((a, b) => (paraMs(a.data) ?? 0) - (paraMs(b.data) ?? 0))}
              linha={({ tipo, data, geolocalizacao, distanciaM }) => (
                <div className="flex items-center justify-between gap-3">
                  <span className="tabular-nums">
                    {tipo && `${tipo} · `}
                    {data ? horaComSegundos(data) : '--'}
                  </span>
                  <EtiquetaDeLocal status={geolocalizacao} distancia={distanciaM ?? undefined} />
                </div>
              )}
            />
          </Cartao>
        )}
        <Cartao>
          <CartaoTitulo>
            <Megaphone aria-hidden size={16} className="inline align-[-3px] text-slate-500" /> Mural de Avisos (RH)
          </CartaoTitulo>
          <Lista
            leitura={avisos}
            vazio="Nenhum aviso novo."
            itens={avisos.data
              .toSorted((a, b) => (paraMs(b.criadoEm) ?? 0) - (paraMs(a.criadoEm) ?? 0))
              .slice(0, AVISOS_A_VISTA)}
            linha={({ titulo, mensagem }) => (
              <>
                <p className="font-medium text-slate-900">{titulo}</p>
                <p className="break-words whitespace-pre-line text-slate-700">{mensagem}</p>
              </>
            )}
          />
        </Cartao>
      </div>
    </Pagina>
  )
}
