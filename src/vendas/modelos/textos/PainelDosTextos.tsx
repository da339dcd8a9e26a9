/*
 * Lists the text blocks by group, with search, and lets each be edited, hidden or returned to the
 * layer below. The panel keeps just the search and the open block in state: the texts belong to
 * the caller, and every change goes out through aoMudar as a new layer. A value is looked up in
 * this layer, then in the one below, then in the block's default. Each row shows a preview or,
 * when open, an editor suited to the block's form, and the rows share one record of the field last
 * in use.
 */
import { Eye, EyeOff, Pencil, RotateCcw } from 'lucide-react'
import { useMemo, useState } from 'react'
import { juntarClasses, normalizarTexto } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { BLOCOS_DE_TEXTO, GRUPOS_DE_TEXTO, MAX_TEXTO_DO_BLOCO } from '../../propostas/blocos'
import type { CamadaDeTextos } from '../../propostas/camadas'
import { camposDesconhecidos } from '../../propostas/campos'
import type { BlocoDeTexto, ParDoBloco, ValorDoBloco } from '../../propostas/tipos'
import { avisosDoTexto } from './avisosDoTexto'
import { CampoDaProposta, useCampoEmFoco } from './CampoDaProposta'
import { EditorDeLista, EditorDePares, PreviaDoBloco } from './editores'

/*
 * Os textos de uma camada (da empresa, de um modelo ou de uma proposta) por cima dos de baixo:
 *
 *     <PainelDosTextos camada={form} abaixo={daEmpresa} valores={valoresDosCampos(d, marca)} aoMudar={setForm} />
 *
 * O que se devolve ainda tem os itens vazios e o que ficou igual ao de baixo: grava-se por `camadaDeTextos`.
 */

const rotulosDeOnde: Readonly<Record<BlocoDeTexto['onde'], string>> = {
  documento: 'Documento',
  apresentacao: 'Apresentação',
  ambos: 'Os dois',
}

interface Props {
  /**
   * Holds just what this layer changes: a missing key in textos, or a null ocultos, means that the
   * layer below applies.
   */
  camada: CamadaDeTextos
  abaixo: CamadaDeTextos
  /** O texto de cada campo, para se ler como vai sair. */
  valores: Readonly<Record<string, string>>
  /** Sem ele, só se lê. */
  aoMudar?: (camada: CamadaDeTextos) => void
}

/**
 * Flattens any form of block to plain text, for searching and for the checks in the editor. List
 * items go one per line, and a pair becomes its mark, title and text separated by spaces: ['a',
 * 'b'] gives 'a' and 'b' on two lines.
 */
const emTexto = (valor: ValorDoBloco): string =>
  typeof valor === 'string'
    ? valor
    : valor.map(item => (typeof item === 'string' ? item : [item.marca, item.titulo, item.texto].join(' '))).join('\n')

export function PainelDosTextos({ camada, abaixo, valores, aoMudar }: Props) {
  const [busca, setBusca] = useState('')
  // The id of the block being edited, or empty for none. Being a single value, it closes one
  // editor when another opens.
  const [aberto, setAberto] = useState('')
  // Called once for the whole panel, so that a picked proposal field goes to the input last in
  // use, whichever row it is in.
  const { foco, escrever } = useCampoEmFoco()
  // The hidden list is inherited whole, not merged. Null falls through to the layer below, while
  // an empty list stays and hides nothing, even if the layer below hides blocks.
  const ocultos = camada.ocultos ?? abaixo.ocultos ?? []
  const deBaixo = ({ id, padrao }: BlocoDeTexto) => abaixo.textos[id] ?? padrao
  // Normalized in the same way as the block texts, or the two would not match. An empty search is
  // contained in every text and so lets all blocks through.
  const procurado = normalizarTexto(busca.trim())
  // Keeps the normalized text of each block between renders, so typing in the search box does not
  // rebuild it. The group and the name are part of it, so a search for a group's name finds its
  // blocks.
  const textoDeCadaUm = useMemo(
    () =>
      new Map(
        BLOCOS_DE_TEXTO.map(({ id, nome, grupo, padrao }) => [
          id,
          normalizarTexto(`${grupo} ${nome} ${emTexto(camada.textos[id] ?? abaixo.textos[id] ?? padrao)}`),
        ]),
      ),
    [camada.textos, abaixo.textos],
  )
  // The assertion holds because the map is built from this same list of blocks.
  const blocos = BLOCOS_DE_TEXTO.filter(({ id }) => textoDeCadaUm.get(id)!.includes(procurado))

  // Writes the value into this layer even if it equals the one below; dropping equal values is
  // left to the saving step.
  const mudarTexto = (id: string, valor: ValorDoBloco) =>
    aoMudar?.({ ...camada, textos: { ...camada.textos, [id]: valor } })
  // Removes the key instead of copying the lower value into it. With the key gone the block
  // follows the layer below again, later changes included, and loses its changed badge. The hidden
  // list is not touched.
  function voltarAoDeBaixo(id: string) {
    const { [id]: _, ...textos } = camada.textos
    aoMudar?.({ ...camada, textos })
  }
  // Starts from the list in effect, so the first toggle copies an inherited list into this layer.
  // With ['a'] below, hiding 'b' stores ['a', 'b'], and showing 'a' stores an empty list. From
  // then on this layer no longer follows the one below on what is hidden.
  const esconderOuMostrar = (id: string) =>
    aoMudar?.({ ...camada, ocultos: ocultos.includes(id) ? ocultos.filter(outro => outro !== id) : [...ocultos, id] })

  return (
    <div className="flex flex-col gap-4">
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Procurar nos textos" />
      {!blocos.length && (
        <MensagemVazia message={`Nenhum texto com “${busca.trim()}”.`} aoLimpar={() => setBusca('')} />
      )}
      {GRUPOS_DE_TEXTO.map(grupo => {
        const doGrupo = blocos.filter(bloco => bloco.grupo === grupo)
        // A group left without matches disappears along with its heading.
        if (!doGrupo.length) return null
        return (
          <section key={grupo} aria-label={grupo}>
            <h4 className="mb-1 text-xs font-semibold text-slate-600">{grupo}</h4>
            <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200">
              {doGrupo.map(bloco => (
                <LinhaDoBloco
                  key={bloco.id}
                  bloco={bloco}
                  valor={camada.textos[bloco.id] ?? deBaixo(bloco)}
                  valores={valores}
                  mudado={Object.hasOwn(camada.textos, bloco.id)}
                  oculto={ocultos.includes(bloco.id)}
                  aberto={aberto === bloco.id}
                  soLe={!aoMudar}
                  aoAbrir={() => setAberto(aberto === bloco.id ? '' : bloco.id)}
                  aoMudar={valor => mudarTexto(bloco.id, valor)}
                  aoVoltar={() => voltarAoDeBaixo(bloco.id)}
                  aoEsconder={() => esconderOuMostrar(bloco.id)}
                  escrita={{ foco, escrever }}
                />
              ))}
            </ul>
          </section>
        )
      })}
    </div>
  )
}

interface PropsDaLinha {
  bloco: BlocoDeTexto
  /**
   * The value in effect, which may come from this layer, the one below or the default.
   */
  valor: ValorDoBloco
  valores: Readonly<Record<string, string>>
  /**
   * True when this layer has a key of its own for the block, whether or not the value differs from
   * the one below.
   */
  mudado: boolean
  oculto: boolean
  aberto: boolean
  /**
   * True when the panel has no aoMudar; the row then has no buttons and stays a preview even if
   * marked as open.
   */
  soLe: boolean
  /**
   * Toggles: on the open row it closes the editor.
   */
  aoAbrir: () => void
  aoMudar: (valor: ValorDoBloco) => void
  aoVoltar: () => void
  aoEsconder: () => void
  /**
   * The panel's one shared pair of functions: foco records a field, escrever writes into it.
   */
  escrita: ReturnType<typeof useCampoEmFoco>
}

/**
 * Shows one block, with preview and editor taking turns in the same place. The hide button depends
 * on bloco.ocultavel and the return button on mudado, so neither appears where it would have
 * nothing to do.
 */
function LinhaDoBloco(props: PropsDaLinha) {
  const { bloco, valor, valores, mudado, oculto, aberto, soLe, aoAbrir, aoMudar, aoVoltar, aoEsconder, escrita } = props
  return (
    <li className="flex flex-col gap-2 px-3 py-2">
      <div className="flex items-start gap-1">
        <div className="min-w-0 flex-1 py-1.5">
          <p className="flex flex-wrap items-center gap-x-2 gap-y-1 font-medium">
            <span className={juntarClasses('min-w-0 break-words', oculto && 'text-slate-500 line-through')}>
              {bloco.nome}
            </span>
            {mudado && <Selo tom="info">Mudado</Selo>}
            {oculto && <Selo>Escondido</Selo>}
          </p>
          <p className="text-xs text-slate-600">
            {[
              rotulosDeOnde[bloco.onde],
              bloco.quando && `sai ${bloco.quando}`,
              oculto && bloco.onde === 'apresentacao' && 'o slide que o mostra também não sai',
            ]
              .filter(Boolean)
              .join(' · ')}
          </p>
        </div>
        {!soLe && (
          <>
            {mudado && (
              <BotaoIcone title={`Voltar ao texto de antes: ${bloco.nome}`} onClick={aoVoltar}>
                <RotateCcw aria-hidden size={16} />
              </BotaoIcone>
            )}
            {bloco.ocultavel && (
              <BotaoIcone title={`${oculto ? 'Mostrar' : 'Esconder'}: ${bloco.nome}`} onClick={aoEsconder}>
                {oculto ? <Eye aria-hidden size={16} /> : <EyeOff aria-hidden size={16} />}
              </BotaoIcone>
            )}
            <BotaoIcone title={`Editar: ${bloco.nome}`} aria-expanded={aberto} onClick={aoAbrir}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          </>
        )}
      </div>
      {aberto && !soLe ? (
        <EditorDoBloco bloco={bloco} valor={valor} aoMudar={aoMudar} escrita={escrita} />
      ) : (
        <div className={juntarClasses('text-sm text-slate-700', oculto && 'apagado')}>
          <PreviaDoBloco valor={valor} valores={valores} />
        </div>
      )}
    </li>
  )
}

/**
 * Picks the editor by bloco.forma, and the casts on valor rely on that form matching the shape of
 * the value. The text box grows with its content, about one row per 70 characters, between 2 and 8
 * rows: 50 characters give 2, 300 give 5 and 900 stop at 8.
 */
function EditorDoBloco({
  bloco,
  valor,
  aoMudar,
  escrita,
}: Pick<PropsDaLinha, 'bloco' | 'valor' | 'aoMudar' | 'escrita'>) {
  // Fields report to foco on focus and on selection, so the choice made in the select below lands
  // at the last cursor position. It goes in through an input event and thus reaches aoMudar as
  // typing does.
  const { foco, escrever } = escrita
  const texto = emTexto(valor)
  // Worked out again on each render from the flattened value, so the warnings follow the typing
  // and cover lists and pairs too. They inform and do not stop the edit. Section titles skip the
  // writing advice but still get the check for unknown fields.
  const desconhecidos = camposDesconhecidos(texto)
  return (
    <div className="flex flex-col gap-2 pb-1">
      {bloco.forma === 'texto' && (
        <CaixaDeTexto
          autoFocus
          aria-label={bloco.nome}
          rows={Math.min(8, Math.max(2, Math.ceil(texto.length / 70)))}
          maxLength={MAX_TEXTO_DO_BLOCO}
          value={texto}
          aoMudar={aoMudar}
          onFocus={foco}
          onSelect={foco}
        />
      )}
      {bloco.forma === 'lista' && <EditorDeLista itens={valor as string[]} aoMudar={aoMudar} foco={foco} />}
      {bloco.forma === 'pares' && (
        <EditorDePares pares={valor as ParDoBloco[]} rotulos={bloco.rotulos ?? []} aoMudar={aoMudar} foco={foco} />
      )}
      <div className="max-w-72">
        <CampoDaProposta aoEscolher={escrever} />
      </div>
      {desconhecidos.map(chave => (
        <AvisoEmLinha key={chave}>{`{{${chave}}} não é um dado da proposta e sairia em branco.`}</AvisoEmLinha>
      ))}
      {bloco.grupo !== 'Títulos das seções do documento' &&
        avisosDoTexto(texto).map(aviso => <AvisoEmLinha key={aviso}>{aviso}</AvisoEmLinha>)}
    </div>
  )
}
