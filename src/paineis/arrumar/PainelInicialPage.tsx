/*
 * Assembles the panel editor: loads the draft, lets the user choose whose panel to edit and
 * connects the grid, the tools, the inspector and the windows to it. `editor` holds the whole
 * draft, and `edicao` is the view of the one list chosen in `qual`; changes from the children go
 * up through one of them and come back as props. Selection, open tool and open window are local
 * state.
 */
import { useMemo, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import type { PapelBase } from '@/sessao/tipos'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { lerArranjo } from '../quadro/arranjo/arranjo'
import { ChaoDoPainelProvider } from '../quadro/chao/ChaoDoPainel'
import { estiloDosGraficos } from '../quadro/cores/temaDaTv'
import { AcrescentarCartoes } from './AcrescentarCartoes'
import { AssuntosDoPainel } from './AssuntosDoPainel'
import { AvisosDoEditor } from './AvisosDoEditor'
import { BarraDoEditor } from './BarraDoEditor'
import { EditorDeCores } from './EditorDeCores'
import { GradeDoEditor } from './GradeDoEditor'
import { HistoricoDoPainel } from './HistoricoDoPainel'
import { InspetorDoCartao } from './InspetorDoCartao'
import { JanelaDosModelos } from './JanelaDosModelos'
import { ListaDoCelular } from './ListaDoCelular'
import {
  aplicarModelo,
  comALista,
  type ListaDoArranjo,
  moverAssunto,
  renomearAssunto,
  semPainelProprio,
  separarPorAssunto,
} from './pecas'
import { useAtalhosDeEdicao } from './useAtalhosDeEdicao'
import { useEdicaoDaLista } from './useEdicaoDaLista'
import { type EditorDoPainel, useEditorDoPainel } from './useEditorDoPainel'
import { useTelaLarga } from './useTelaLarga'

/**
 * Equal to Tailwind's default `lg`, the width at which the classes below go to two columns. If one
 * changes without the other, the grid could appear in a single column or the phone list beside the
 * tools.
 */
const LARGURA_DA_GRADE_PX = 1024

/**
 * The keys are also the values of `lado` and the index into the tools, so a new tab needs an entry
 * in both places.
 */
const LADOS = { cartoes: 'Cartões', assuntos: 'Assuntos', cores: 'Cores' }

/**
 * A reading error takes over the page only when there is no configuration to show; with one
 * already loaded, the editor stays. It is mounted just when `pronto` holds, so until then the
 * skeleton is shown.
 */
export function PainelInicialPage() {
  const editor = useEditorDoPainel()
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O que cada papel vê ao entrar. O que você muda só vale depois de salvar." />
      {editor.erroAoLer && !editor.config ? (
        <Aviso gravidade="impede" papel="alert">
          Não consegui ler o painel: {editor.erroAoLer}
        </Aviso>
      ) : editor.pronto ? (
        <Editor editor={editor} />
      ) : (
        <Esqueleto linhas={6} altura="h-16" />
      )}
    </Pagina>
  )
}

/**
 * A role's own panel begins with the general list, so nobody starts from an empty screen; removing
 * it sends the role back to the general one. An own panel with no cards still counts as own,
 * because an empty array is truthy.
 */
function PainelProprio({ editor, papel }: { editor: EditorDoPainel; papel: PapelBase }) {
  const { arranjo } = editor.rascunho
  const tem = !!arranjo.papeis[papel]
  return (
    <Aviso
      gravidade="info"
      acoes={
        <Botao
          variante="escritorio"
          onClick={() =>
            editor.mudarArranjo(tem ? semPainelProprio(arranjo, papel) : comALista(arranjo, papel, arranjo.geral))
          }
        >
          {tem ? 'Tirar o painel próprio' : `Dar a ${papel} um painel próprio`}
        </Botao>
      }
    >
      {tem ? `${papel} tem um painel próprio.` : `${papel} vê o painel geral.`}
    </Aviso>
  )
}

function Editor({ editor }: { editor: EditorDoPainel }) {
  const { rascunho, hist } = editor
  // '' is the general panel; any other value is the role whose list is being edited.
  const [qual, setQual] = useState<ListaDoArranjo>('')
  const [selecionada, selecionar] = useState('')
  const [lado, setLado] = useState<keyof typeof LADOS>('cartoes')
  const [janela, setJanela] = useState<'modelos' | 'historico' | null>(null)
  // Text for screen readers. Its status paragraph stays on the page even when empty, since a live
  // region has to exist before its text changes in order to be announced.
  const [dito, anunciar] = useState('')
  const larga = useTelaLarga(LARGURA_DA_GRADE_PX)
  const { corPrimaria } = useIdentidadeVisual()
  const { gravar } = useGravacao()
  const edicao = useEdicaoDaLista(editor, qual, anunciar)
  // The chart style depends on the draft's colours, so the grid shows a colour before it is saved.
  // The memo keeps the same object while neither those colours nor the brand colour change.
  const estilo = useMemo(
    () => estiloDosGraficos({ config: { cores: rascunho.cores }, corDaMarca: corPrimaria, tv: false }),
    [rascunho.cores, corPrimaria],
  )
  // When editor.salvar gives a text, that is the message shown; a null or undefined result becomes
  // "Painel salvo.".
  const salvar = () => gravar(async () => (await editor.salvar()) ?? 'Painel salvo.', 'salvar o painel')
  // The shortcut skips saving when nothing has changed.
  useAtalhosDeEdicao({ ...hist, salvar: () => editor.sujo && salvar() })

  const { pecas, mudar } = edicao
  // Looked up again at each render: if undoing or loading a version takes the selected piece away,
  // this is undefined and the inspector closes by itself.
  const peca = pecas.find(({ id }) => id === selecionada)
  /** Sem painel próprio, o papel vê o geral: é lá que se mexe. */
  const soOlha = qual !== '' && !rascunho.arranjo.papeis[qual]
  // One element for two places: the side column on a wide screen, the drawer on a narrow one.
  const inspetor = peca && <InspetorDoCartao editor={editor} edicao={edicao} peca={peca} aoSelecionar={selecionar} />
  // The subjects act on the chosen list through `mudar`, whereas the colours go to `editor`, since
  // they are the same for whichever panel is chosen. Only the tool of the current tab is mounted.
  const ferramentas = {
    cartoes: <AcrescentarCartoes edicao={edicao} />,
    assuntos: (
      <AssuntosDoPainel
        pecas={pecas}
        aoMover={(assunto, passo) => mudar(moverAssunto(pecas, assunto, passo))}
        aoRenomear={(assunto, novo) => mudar(renomearAssunto(pecas, assunto, novo))}
        aoSeparar={() => mudar(separarPorAssunto(pecas))}
      />
    ),
    cores: <EditorDeCores cores={rascunho.cores} aoMudar={editor.mudarCores} />,
  }

  // A role without its own panel gets the notice but neither grid nor tools. On a wide screen the
  // inspector takes the place of the tools while a card is selected, and clearing the selection
  // brings them back.
  return (
    <>
      <BarraDoEditor
        editor={editor}
        aoSalvar={salvar}
        aoVerModelos={() => setJanela('modelos')}
        aoVerHistorico={() => setJanela('historico')}
      />
      <AvisosDoEditor editor={editor} />
      <Segmentos
        rotulo="Painel de quem"
        valor={qual}
        opcoes={[
          { id: '' as ListaDoArranjo, nome: 'Geral' },
          ...papeisDaEquipe.map(papel => ({
            id: papel,
            nome: rascunho.arranjo.papeis[papel] ? `${papel} •` : papel,
            titulo: rascunho.arranjo.papeis[papel] ? `${papel}: painel próprio` : papel,
          })),
        ]}
        aoMudar={outra => {
          setQual(outra)
          // A role's panel starts as a copy of the general one, so the same id may be in both;
          // without this the card would still be selected after the switch.
          selecionar('')
        }}
      />
      {qual && <PainelProprio editor={editor} papel={qual} />}
      <p role="status" className="sr-only">
        {dito}
      </p>
      {!soOlha && (
        <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,1fr)_20rem]">
          {larga ? (
            <ChaoDoPainelProvider modo="tela" emMontagem estilo={estilo}>
              <GradeDoEditor edicao={edicao} selecionada={selecionada} aoSelecionar={selecionar} />
            </ChaoDoPainelProvider>
          ) : (
            <ListaDoCelular edicao={edicao} aoEditar={selecionar} />
          )}
          <aside className="cartao flex flex-col gap-3 lg:sticky lg:top-16 lg:max-h-[calc(100dvh-9rem)] lg:overflow-y-auto *:shrink-0">
            {larga && inspetor ? (
              inspetor
            ) : (
              <>
                <Segmentos rotulo="Ferramentas" valor={lado} opcoes={LADOS} aoMudar={setLado} />
                {ferramentas[lado]}
              </>
            )}
          </aside>
        </div>
      )}
      <Gaveta aberto={!larga && !!peca} aoFechar={() => selecionar('')} titulo={peca && edicao.tituloDe(peca)}>
        <div data-sem-aviso>{inspetor}</div>
      </Gaveta>
      <JanelaDosModelos
        aberto={janela === 'modelos'}
        aoFechar={() => setJanela(null)}
        aoAplicar={(modelo, modo) => {
          // The model goes into the list being edited, not into those of the other roles.
          mudar(aplicarModelo(pecas, modelo, modo))
          setJanela(null)
        }}
      />
      <HistoricoDoPainel
        aberto={janela === 'historico'}
        aoFechar={() => setJanela(null)}
        aoCarregar={({ arranjo }) => {
          // A version replaces the whole arrangement in the draft, the general panel and those of
          // the roles, whichever is chosen on screen. One that can't be read becomes the default,
          // matching its description in the history.
          const lido = lerArranjo(arranjo)
          if (lido) editor.mudarArranjo(lido)
          else editor.voltarAoPadrao()
          setJanela(null)
        }}
      />
    </>
  )
}
