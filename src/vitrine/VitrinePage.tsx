/*
 * Renders a single page that shows every family of screen pieces with sample data. One constant
 * array drives the whole page: it is walked once to build the navigation links and once more to
 * build the sections, so links and sections stay in the same order. The id of an entry ties the
 * two together, as the link target and as the DOM id of its section. The section components take
 * no props and keep their own state, so nothing is shared between families.
 */
import type { ComponentType } from 'react'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { SecaoDoAparelho } from './aparelho'
import { SecaoDeAssinatura } from './assinatura'
import { SecaoDeAvisos } from './avisos'
import { SecaoDeBotoes } from './botoes'
import { SecaoDeCamposNoPdf } from './camposNoPdf'
import { SecaoDeCartoes } from './cartoes'
import { SecaoDoFormularioCompleto } from './formulario'
import { SecaoDeGraficos } from './graficos'
import { SecaoDeJanelas } from './janelas'
import { SecaoDeListas } from './listas'
import { SecaoDeMapas } from './mapas'
import { SecaoDePaginas } from './paginas'
import { SecaoDoPainel } from './painel'
import { SecaoDePapeis } from './papeis'
import { SecaoDePessoas } from './pessoas'

/** Uma linha por família de peças; cada uma mora no seu arquivo ao lado deste. */
const SECOES: { id: string; titulo: string; Secao: ComponentType }[] = [
  { id: 'botoes', titulo: 'Botões e selos', Secao: SecaoDeBotoes },
  { id: 'avisos', titulo: 'Avisos', Secao: SecaoDeAvisos },
  { id: 'janelas', titulo: 'Janelas, gaveta e perguntas', Secao: SecaoDeJanelas },
  { id: 'formulario', titulo: 'Formulário', Secao: SecaoDoFormularioCompleto },
  { id: 'listas', titulo: 'Listas, filtros e período', Secao: SecaoDeListas },
  { id: 'graficos', titulo: 'Números e gráficos', Secao: SecaoDeGraficos },
  { id: 'painel', titulo: 'Desenhos dos painéis e da TV', Secao: SecaoDoPainel },
  { id: 'cartoes', titulo: 'Cartões dos painéis', Secao: SecaoDeCartoes },
  { id: 'pessoas', titulo: 'Pessoas e pendências', Secao: SecaoDePessoas },
  { id: 'paginas', titulo: 'Páginas, cartões e vazios', Secao: SecaoDePaginas },
  { id: 'papeis', titulo: 'Papéis', Secao: SecaoDePapeis },
  { id: 'assinatura', titulo: 'Assinatura e fontes', Secao: SecaoDeAssinatura },
  { id: 'campos-no-pdf', titulo: 'Campos nas páginas de um PDF', Secao: SecaoDeCamposNoPdf },
  { id: 'mapas', titulo: 'Mapas', Secao: SecaoDeMapas },
  { id: 'aparelho', titulo: 'Câmera, anexos e gravações sem sinal', Secao: SecaoDoAparelho },
]

/**
 * Every family mounts at once, not when its link is clicked, so effects inside the sections, such
 * as loading fonts or building the sample PDF, start as soon as the page opens. An id must be
 * unique because it is React key, anchor and DOM id: 'mapas' gives the link #mapas and the section
 * with id mapas. Secao keeps its capital letter when destructured because JSX would read a
 * lowercase name as an HTML tag.
 */
export const VitrinePage = () => (
  <Pagina>
    <TituloDaPagina
      titulo="Peças de tela"
      subtitulo="Tudo o que as telas usam em comum, com dados de exemplo. Só existe no desenvolvimento."
    />
    <nav aria-label="Famílias de peças" className="flex flex-wrap gap-x-1 border-b border-slate-200 pb-2">
      {SECOES.map(({ id, titulo }) => (
        <a
          key={id}
          href={`#${id}`}
          className="alvo flex items-center rounded-md px-2.5 text-sm text-marca-700 hover:bg-marca-50"
        >
          {titulo}
        </a>
      ))}
    </nav>
    {SECOES.map(({ id, titulo, Secao }) => (
      <section key={id} id={id} aria-label={titulo} className="flex scroll-mt-4 flex-col gap-3 pt-4">
        <h3 className="text-base font-semibold text-slate-900">{titulo}</h3>
        <Secao />
      </section>
    ))}
  </Pagina>
)
