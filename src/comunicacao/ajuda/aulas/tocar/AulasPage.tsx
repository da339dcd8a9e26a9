/*
 * Serves the addresses under /aulas/, showing either one lesson or a list of them. The folder in
 * the path selects the lesson; when no lesson has that folder, as is expected of "/aulas/trilha/",
 * the fragment selects the list. Session data changes just the practice link, so the page also
 * works for someone who is not signed in.
 */
import { useEffect } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { useAuth } from '@/sessao/contexto'
import { ListaDeAulas } from '../../central/ListaDeAulas'
import type { ConteudoDaAjuda } from '../../conteudo/conteudo'
import type { Aula } from '../../tipos'
import { useConteudoDaAjuda } from '../../useConteudoDaAjuda'
import { chaveDoEndereco } from '../midiaDaAula'
import { useProgressoDasAulas } from '../useProgressoDasAulas'
import { AulaNaTela } from './AulaNaTela'

interface Lista {
  titulo: string
  resumo: string
  aulas: readonly Aula[]
}

/** "#financeiro" é uma trilha; "#aulas=ferias,pagar", as que alguém escolheu para mandar. */
function listaDoEndereco({ TRILHAS, AULAS }: ConteudoDaAjuda, parte: string): Lista {
  // Follows the order of the ids and silently drops those that match no lesson.
  const escolhidas = (ids: readonly string[]) => ids.flatMap(id => AULAS.find(aula => aula.id === id) ?? [])
  // Parsed as a query, "#financeiro" becomes a key without a value, which is why trails are tested
  // with has; a matching trail wins over "aulas".
  const pedido = new URLSearchParams(parte.replace(/^#/, ''))
  const trilha = TRILHAS.find(({ id }) => pedido.has(id))
  if (trilha) return { titulo: trilha.titulo, resumo: trilha.resumo, aulas: escolhidas(trilha.aulas) }
  const avulsas = escolhidas(pedido.get('aulas')?.split(',') ?? [])
  // If no requested id matches, the whole catalogue is listed rather than an empty page.
  return {
    titulo: 'Aulas',
    resumo: 'Como se faz cada coisa no sistema, passo a passo e com narração.',
    aulas: avulsas.length ? avulsas : AULAS,
  }
}

/** As aulas, abertas a quem tiver o link: não mostram dado de ninguém. */
export function AulasPage() {
  const { pathname, hash } = useLocation()
  const [parametros] = useSearchParams()
  const { user } = useAuth()
  const { modulo, erro, tentarDeNovo } = useConteudoDaAjuda()
  const progresso = useProgressoDasAulas()
  const empresa = parametros.get('empresa') ?? ''
  const pasta = chaveDoEndereco(pathname)
  const aula = modulo?.AULAS.find(({ endereco }) => chaveDoEndereco(endereco) === pasta)
  const titulo = aula?.titulo ?? 'Aulas'
  // Stays above the early returns because hooks must run in the same order on each render.
  useEffect(() => {
    document.title = titulo
  }, [titulo])

  if (!modulo)
    return (
      <PaginaDoLink titulo="Aulas">
        {erro ? <ErroComTentar mensagem={erro} aoTentar={tentarDeNovo} /> : <Esqueleto />}
      </PaginaDoLink>
    )
  if (!aula) {
    const { titulo, resumo, aulas } = listaDoEndereco(modulo, hash)
    return (
      <PaginaDoLink titulo={titulo} apoio={resumo}>
        <ListaDeAulas aulas={aulas} empresa={empresa} progresso={progresso} numerada rotulo="Aulas" />
      </PaginaDoLink>
    )
  }
  // Someone signed in practises on the lesson's first screen; anyone else goes to the login, which
  // receives the company if the link had one.
  const entrada = `/login${empresa && `?empresa=${encodeURIComponent(empresa)}`}`
  return (
    <PaginaDoLink titulo={aula.titulo} apoio={aula.resumo}>
      <AulaNaTela aula={aula} parteDoEndereco={hash} sistema={user ? `/app/${aula.telas[0]}` : entrada} />
      <LinkDeRota to={{ pathname: '/aulas/trilha/', search: parametros.toString() }}>Todas as aulas</LinkDeRota>
    </PaginaDoLink>
  )
}
