/*
 * Holds the ordered list of tabs, each with its key, label and component. AbaPedeAcao is imported
 * directly and is ready at once, while the others are fetched the first time they render, so
 * whoever renders Conteudo needs a Suspense boundary above it.
 */
import { type ComponentType, lazy } from 'react'
import { AbaPedeAcao } from './fila/AbaPedeAcao'
import type { PropsDaAba } from './useCentral'

type Conteudo = ComponentType<PropsDaAba>

/**
 * React.lazy expects a default export and these modules export by name, hence the wrapping.
 * NoInfer makes the string argument alone fix Nome, so a name the module lacks fails type
 * checking.
 */
const aoAbrir = <Nome extends string>(carregar: () => Promise<Record<NoInfer<Nome>, Conteudo>>, nome: Nome) =>
  lazy<Conteudo>(async () => ({ default: (await carregar())[nome] }))

export const ABAS_DA_CENTRAL: readonly { chave: string; rotulo: string; Conteudo: Conteudo }[] = [
  { chave: 'acao', rotulo: 'Pede ação', Conteudo: AbaPedeAcao },
  { chave: 'eventos', rotulo: 'Eventos', Conteudo: aoAbrir(() => import('./eventos/AbaDeEventos'), 'AbaDeEventos') },
  { chave: 'pessoas', rotulo: 'Pessoas', Conteudo: aoAbrir(() => import('../pessoas/AbaPessoas'), 'AbaPessoas') },
  { chave: 'cadastro', rotulo: 'Cadastro', Conteudo: aoAbrir(() => import('./cadastro/AbaCadastro'), 'AbaCadastro') },
  {
    chave: 'rubricas',
    rotulo: 'Rubricas',
    Conteudo: aoAbrir(() => import('../rubricas/tela/AbaDeRubricas'), 'AbaDeRubricas'),
  },
  {
    chave: 'ambiente',
    rotulo: 'Ambiente e certificado',
    Conteudo: aoAbrir(() => import('../ambiente/AbaDoAmbiente'), 'AbaDoAmbiente'),
  },
  { chave: 'baixa', rotulo: 'Trazer do governo', Conteudo: aoAbrir(() => import('../baixa/AbaDaBaixa'), 'AbaDaBaixa') },
]
