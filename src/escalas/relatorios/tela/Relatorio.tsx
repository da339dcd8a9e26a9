/*
 * Gives the reports a common frame: filters, print button, highlights and the content of the view.
 * It merges the readings behind the filters with those of the view and shows an error, a skeleton
 * or the report according to their joint state. Printing builds the document from the same filters
 * shown on screen.
 */
import { Printer } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { abrirPapel } from '@/data/papel/abrir'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { type Filtro, resumoDosFiltros } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { PedidoDoRelatorio } from '../papeis/relatorio'
import type { Recorte } from './useRecorte'

export interface PropsDaVista {
  periodo: Periodo
  recorte: Recorte
}

/**
 * papel is a function so that the document is built on the click, with the brand and period of
 * that moment. A view may pass fewer filters than the recorte holds; the shorter list is then used
 * on screen and on paper.
 */
interface Props extends PropsDaVista {
  leituras: readonly { carregando: boolean; erro: Error | null }[]
  filtros?: readonly Filtro[]
  destaques: readonly Indicador[]
  papel: (pedido: PedidoDoRelatorio) => Papel
  children: ReactNode
}

/** Filtros, números e papel de um relatório; com a leitura pela metade, nada se mostra nem se imprime. */
export function Relatorio({ periodo, recorte, filtros = recorte.filtros, destaques, papel, ...resto }: Props) {
  const identidade = useIdentidadeVisual()
  const notify = useToast()
  // Names and posts come from the recorte's readings, so a failure there must block the report
  // just as one in the view's own data does. Callers may compute figures from partial lists,
  // because nothing of them is mounted until these finish.
  const leituras = [...recorte.leituras, ...resto.leituras]
  const { carregando, erro } = juntarLeituras(...leituras)

  function imprimir() {
    const pedido = { marca: marcaDaIdentidade(identidade), periodo, filtros: resumoDosFiltros(filtros) }
    // abrirPapel reports failure through its return value, which is shown as an error toast.
    const problema = abrirPapel(montarPapel(papel(pedido)), 'o relatório')
    if (problema) notify(problema, 'error')
  }

  return (
    <>
      <div className="flex flex-wrap items-end justify-between gap-3">
        <FiltrosDaLista filtros={filtros} aoLimpar={recorte.limpar} className="max-sm:w-full" />
        <Botao icone={<Printer aria-hidden size={16} />} disabled={carregando || !!erro} onClick={imprimir}>
          Imprimir
        </Botao>
      </div>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o relatório')} />
      ) : carregando ? (
        <Esqueleto linhas={5} altura="h-16" />
      ) : (
        <>
          <AntesDaLista>
            <Indicadores itens={destaques} />
          </AntesDaLista>
          {resto.children}
        </>
      )}
    </>
  )
}

/**
 * The label turns the section into a named region for screen readers, with the same text as the
 * visible heading.
 */
export const Secao = ({ titulo, apoio, children }: { titulo: string; apoio?: string; children: ReactNode }) => (
  <section aria-label={titulo} className="flex min-w-0 flex-col gap-2">
    <div>
      <h3 className="text-sm font-semibold text-slate-900">{titulo}</h3>
      {apoio && <p className="max-w-4xl text-xs text-slate-600">{apoio}</p>}
    </div>
    {children}
  </section>
)
