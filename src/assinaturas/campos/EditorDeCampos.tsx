/*
 * Lets the user place, move, name and delete the signing fields of one PDF. Fields arrive by a tap
 * after choosing a tool, by a drag from the palette, or from the automatic search, and all of them
 * go through useCamposDoDocumento, which also provides undo. The parent owns the full list of the
 * envelope; this component keeps only what is being done now: the tool, the selection, the person
 * and the open window. Nothing can be placed until the current bytes have loaded.
 */
import { Sparkles, Undo2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { MAXIMO_DE_CAMPOS, ROTULOS_DOS_CAMPOS } from '../envelope/constantes'
import { novoIdLocal } from '../envelope/pedido'
import { nomeDe } from '../envelope/situacao'
import type { CampoDeAssinatura, TipoDeCampo } from '../tipos'
import { CamadaDaPagina } from './CamadaDaPagina'
import type { PessoaDoPosicionamento } from './distribuirLinhas'
import { caixaNoPonto, corDaPessoa, SEM_PESSOA, type TamanhoDaPagina } from './gestosDoCampo'
import { CorDaPessoa, LegendaDosCampos } from './LegendaDosCampos'
import { LugaresAchados, useAcharLugares } from './LugaresAchados'
import { type BytesDoPdf, PaginasDoPdf } from './PaginasDoPdf'
import { PaletaDeCampos } from './PaletaDeCampos'
import type { ResultadoDoPosicionamento } from './posicionarCampos'
import { RotuloDoCampoTexto } from './RotuloDoCampoTexto'
import { useCamposDoDocumento } from './useCamposDoDocumento'

interface Props {
  /** Os bytes do PDF; outro arquivo é outro valor. */
  dados: BytesDoPdf | null
  /**
   * Marks new fields and picks, from the envelope's list, the ones drawn here.
   */
  documentoId: string
  /** Quem preenche, na ordem da lista; quem só recebe a cópia fica de fora. */
  pessoas: readonly PessoaDoPosicionamento[]
  /** Os do envio inteiro: o editor só mexe nos deste documento. */
  campos: readonly CampoDeAssinatura[]
  aoMudar: (campos: CampoDeAssinatura[]) => void
  /** Procuraram-se os lugares; a chave é a de `chaveDoPosicionamento`, com o tamanho dos bytes. */
  aoPosicionar?: (resultado: ResultadoDoPosicionamento, chave: string) => void
  aoCarregar?: (documento: { paginas: number }) => void
  aoFalhar?: (frase: string) => void
}

export function EditorDeCampos(props: Props) {
  const { dados, documentoId, pessoas, aoPosicionar, aoCarregar, aoFalhar } = props
  const notificar = useToast()
  // Takes the focus when a deleted field takes its own button away.
  const editor = useRef<HTMLElement>(null)
  const [ferramenta, setFerramenta] = useState<TipoDeCampo | null>(null)
  const [selecionado, setSelecionado] = useState<string | null>(null)
  const [renomeando, setRenomeando] = useState<string | null>(null)
  const [escolhida, setEscolhida] = useState('')
  // Holds the bytes that finished loading, not a plain flag. When another file arrives, the
  // comparison with dados fails by itself and the tools stay disabled until the new pages are
  // ready.
  const [aberto, setAberto] = useState<BytesDoPdf | null>(null)

  const documento = useCamposDoDocumento(props.campos, documentoId, props.aoMudar)
  const posicoes = new Map(pessoas.map(({ id }, posicao) => [id, posicao]))
  // The initial empty choice, or a person since removed, falls back to the first in the list. With
  // nobody in the list this is undefined, and colocar stops there.
  const pessoa = pessoas[posicoes.get(escolhida) ?? 0]
  // Looked up on each render, so the label window closes by itself if the field disappears, for
  // example after an undo.
  const doRotulo = documento.campos.find(({ id }) => id === renomeando)
  const pronto = !!dados && aberto === dados
  const { procurando, procurar, achado, esquecerAchado } = useAcharLugares({
    dados,
    documentoId,
    pessoas,
    campos: props.campos,
    aoAchar: documento.juntar,
    aoPosicionar,
  })

  function colocar(tipo: TipoDeCampo, pagina: number, tamanho: TamanhoDaPagina, x: number, y: number) {
    if (!pessoa) return
    // The limit covers the whole envelope, so fields on its other documents count too.
    if (props.campos.length >= MAXIMO_DE_CAMPOS) {
      notificar(`No máximo ${MAXIMO_DE_CAMPOS} campos por envio.`, 'error')
      return
    }
    // The id is created first because the same value is needed to add the field, select it and
    // open its label.
    const id = novoIdLocal('c')
    const campo: CampoDeAssinatura = {
      id,
      signatarioId: pessoa.id,
      documentoId,
      pagina,
      tipo,
      ...caixaNoPonto(tipo, x, y, tamanho),
      rotulo: null,
      obrigatorio: true,
    }
    // O campo tem de estar na página, com o foco, antes da janela do rótulo: é a ele que ela o devolve.
    flushSync(() => {
      documento.juntar([campo])
      setFerramenta(null)
      setSelecionado(id)
    })
    if (tipo === 'texto') setRenomeando(id)
  }

  function soltar(tipo: TipoDeCampo, x: number, y: number) {
    // The drop may land on a box already on the page; closest climbs from there to the layer.
    // Outside the window elementFromPoint returns null, which ends in the same message as a miss.
    const camada = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-camada-pagina]')
    if (!camada) {
      notificar('Solte o campo em cima de uma página.', 'error')
      return
    }
    const { left, top, width: w, height: h } = camada.getBoundingClientRect()
    // The layer carries its page number in a data attribute, and its rectangle turns window
    // coordinates into page pixels.
    colocar(tipo, Number(camada.dataset.camadaPagina), { w, h }, x - left, y - top)
  }

  function apagar(id: string) {
    documento.apagar(id)
    setSelecionado(null)
    // The focused button has just been deleted. Without this, focus would fall back to the body
    // and keyboard users would lose their place; preventScroll keeps the page still.
    editor.current?.focus({ preventScroll: true })
  }

  const semPessoas = !pessoas.length
  // The lookup cannot fail: pessoa came from the same list that built the map.
  const cor = pessoa ? corDaPessoa(posicoes.get(pessoa.id)!) : SEM_PESSOA
  return (
    <section
      ref={editor}
      tabIndex={-1}
      aria-label="Campos do documento"
      className="flex min-w-0 flex-col gap-3 outline-none"
    >
      <div className="flex flex-wrap items-center gap-2">
        <Botao
          variante="secundario"
          icone={<Sparkles aria-hidden size={16} />}
          disabled={!pronto || procurando || semPessoas}
          onClick={procurar}
        >
          {procurando ? 'Procurando…' : 'Achar os lugares'}
        </Botao>
        <Botao
          variante="fantasma"
          icone={<Undo2 aria-hidden size={16} />}
          disabled={!documento.desfazer}
          onClick={() => documento.desfazer?.()}
        >
          Desfazer
        </Botao>
      </div>
      {achado && <LugaresAchados achado={achado} aoFechar={esquecerAchado} />}
      {semPessoas ? (
        <Aviso gravidade="info">Inclua quem assina para pôr os campos de cada um.</Aviso>
      ) : (
        <div className="sticky top-0 z-3 -mx-1 flex flex-col gap-2 border-b border-slate-200 bg-white px-1 py-2">
          <Segmentos
            rotulo="Quem preenche os próximos campos"
            valor={pessoa?.id ?? ''}
            opcoes={pessoas.map((quem, posicao) => ({
              id: quem.id,
              nome: (
                <>
                  <CorDaPessoa posicao={posicao} />
                  {nomeDe(quem)}
                </>
              ),
            }))}
            aoMudar={setEscolhida}
          />
          <PaletaDeCampos
            ferramenta={ferramenta}
            cor={cor}
            disabled={!pronto}
            aoEscolher={tipo => {
              setFerramenta(tipo)
              // Choosing a tool drops the selection, so the next tap on the page is about the new
              // field alone.
              setSelecionado(null)
            }}
            aoSoltar={soltar}
          />
          <p className="text-xs text-slate-600">
            {ferramenta
              ? `Toque na página, no lugar de “${ROTULOS_DOS_CAMPOS[ferramenta]}”.`
              : 'Arraste até a página, ou toque aqui e depois nela.'}
          </p>
        </div>
      )}
      <div className="rounded-md bg-slate-100 p-2 sm:p-4">
        <PaginasDoPdf
          dados={dados}
          aoCarregar={carregado => {
            // Records the bytes this render passed down, which is what pronto compares with.
            setAberto(dados)
            aoCarregar?.(carregado)
          }}
          aoFalhar={aoFalhar}
          sobreposicao={(pagina, tamanho) => (
            <CamadaDaPagina
              pagina={pagina}
              tamanho={tamanho}
              ferramenta={ferramenta}
              campos={documento.campos.filter(campo => campo.pagina === pagina)}
              selecionado={selecionado}
              pessoas={pessoas}
              posicoes={posicoes}
              aoColocar={(x, y) => {
                // A tap on an empty spot places a field if a tool is chosen; otherwise it only
                // clears the selection.
                if (ferramenta) colocar(ferramenta, pagina, tamanho, x, y)
                else setSelecionado(null)
              }}
              aoSelecionar={id => {
                // Runs at the start of each drag, before any movement, so that two drags of the
                // same field become two steps of undo.
                documento.acabarMudanca()
                setSelecionado(id)
              }}
              aoMudar={documento.mudar}
              aoApagar={apagar}
              aoEditarRotulo={setRenomeando}
            />
          )}
        />
      </div>
      <LegendaDosCampos campos={props.campos} pessoas={pessoas} posicoes={posicoes} />
      {doRotulo && (
        <RotuloDoCampoTexto
          campo={doRotulo}
          aoCancelar={() => setRenomeando(null)}
          aoSalvar={(rotulo, obrigatorio) => {
            // Closing the change before and after makes the renaming a step of its own, not joined
            // to a move made just before or just after.
            documento.acabarMudanca()
            documento.mudar(doRotulo.id, campo => ({ ...campo, rotulo, obrigatorio }))
            documento.acabarMudanca()
            setRenomeando(null)
          }}
        />
      )}
    </section>
  )
}
