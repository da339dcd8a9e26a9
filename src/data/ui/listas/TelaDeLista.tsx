import { Plus } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { estadoAoLer, type Leitura } from '../../leituras/estado'
import { ErroComTentar } from '../formulario/ErroComTentar'
import { Botao } from '../pagina/Botao'
import { Esqueleto } from '../pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '../pagina/Pagina'
import { Vazio } from '../pagina/Vazio'
import { DataTable } from './DataTable'
import { FiltrosDaLista, haFiltroEmUso, type PropsDosFiltros } from './filtros'

/** O que uma tela lista: tudo o que há, o que passou pelos filtros, e eles. `useListaFiltrada` a faz. */
export interface ListaDaTela<L> {
  linhas: readonly L[]
  visiveis: readonly L[]
  filtros: Omit<PropsDosFiltros, 'mostrando' | 'total'>
}

type DaTabela<L> = Omit<ComponentProps<typeof DataTable<L>>, 'data' | 'noEndereco' | 'emptyMessage' | 'aoLimpar'>

interface PropsDaTela<L> extends ComponentProps<typeof TituloDaPagina>, DaTabela<L> {
  /** O botão que cria o primeiro, e os seguintes. */
  novo?: { texto: string; aoClicar: () => void } | false | null
  leitura: Leitura
  /** Completa "Não consegui ler …": "os postos". */
  oQue: string
  lista: ListaDaTela<L>
  vazio: { icone: ReactNode; titulo: string; dica: string }
  /** O que se diz quando nada passa pelos filtros. */
  semAchados: string
  /** Os números e avisos de cima da lista, que só se mostram com ela. */
  antes?: ReactNode
  /** As faixas da tela, à vista também sem a lista, e as janelas dela. */
  children?: ReactNode
}

/** Uma tela que é uma lista: espera, diz o que falhou, e sem nada ainda ensina o primeiro passo. */
export function TelaDeLista<L>({
  titulo,
  subtitulo,
  acoes,
  novo,
  leitura,
  oQue,
  lista: { linhas, visiveis, filtros },
  vazio,
  semAchados,
  antes,
  children,
  ...tabela
}: PropsDaTela<L>) {
  const { carregando, erro } = estadoAoLer(oQue, leitura)
  const lida = !erro && !carregando
  const haLista = lida && linhas.length > 0
  const botaoDeNovo = novo && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={novo.aoClicar}>
      {novo.texto}
    </Botao>
  )
  // Quem veio criar não espera pela lista; da que se leu vazia, é ela que o oferece.
  const noAlto = (haLista || !lida) && botaoDeNovo
  return (
    <Pagina>
      <TituloDaPagina
        titulo={titulo}
        subtitulo={subtitulo}
        acoes={
          (acoes || noAlto) && (
            <>
              {acoes}
              {noAlto}
            </>
          )
        }
      />
      {children}
      {haLista && antes}
      {/* O período diz o que se lê: fica à vista também quando nele não há nada. */}
      {(haLista || filtros.periodo) && (
        <FiltrosDaLista {...filtros} mostrando={visiveis.length} total={linhas.length} />
      )}
      {erro ? (
        <ErroComTentar mensagem={erro} />
      ) : carregando ? (
        <Painel className="p-4!">
          <Esqueleto linhas={8} altura="h-11" />
        </Painel>
      ) : haLista ? (
        <DataTable
          {...tabela}
          noEndereco
          data={visiveis}
          emptyMessage={semAchados}
          aoLimpar={haFiltroEmUso(filtros) ? filtros.aoLimpar : undefined}
        />
      ) : (
        <Painel>
          <Vazio {...vazio} acao={botaoDeNovo} />
        </Painel>
      )}
    </Pagina>
  )
}
