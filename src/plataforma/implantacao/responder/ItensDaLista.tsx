/*
 * Edits an answer made of many items, one card each, with at most one card open at a time. The
 * items belong to the parent: adding, editing, removing and importing all build a new array and
 * pass it to aoMudar, while aoSair signals that a change is finished. Local state holds only what
 * is on screen, such as the open card, the filter and the two dialogs. Each closed card sums up
 * its first error, else its missing fields, else the names it cites.
 */
import { ChevronDown, FileSpreadsheet } from 'lucide-react'
import { useEffect, useMemo, useRef, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Confirmacao } from '@/data/ui/janelas/Confirmacao'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { type ErroDaResposta, idDeItemDaResposta, maximoDeItens } from '../respostas'
import type { ItemDaResposta, PerguntaDaImplantacao } from '../tipos'
import { camposQueFaltam, listaCitada, semValor } from '../valoresDosCampos'
import { nomesParaCitar, type OQueSeEscolhe } from './CampoDaImplantacao'
import { JanelaDaPlanilha } from './JanelaDaPlanilha'
import { ValoresDaPergunta } from './ValoresDaPergunta'

type Item = ItemDaResposta<string>

interface Props {
  pergunta: PerguntaDaImplantacao
  itens: readonly Item[]
  erros: readonly ErroDaResposta[]
  escolhas: OQueSeEscolhe
  aoMudar: (itens: readonly Item[]) => void
  aoSair: () => void
}

/** Com menos do que isto, os incompletos acham-se olhando. */
const CABEM_NA_VISTA = 8

export function ItensDaLista({ pergunta, itens, erros, escolhas, aoMudar, aoSair }: Props) {
  const { campos, item } = pergunta
  // Holds the _id of the single open card; the empty string means all are closed.
  const [aberto, setAberto] = useState('')
  const [importando, setImportando] = useState(false)
  // The item waiting for the user to confirm its removal. An item whose values are all blank never
  // gets here: it is removed at once, since nothing typed would be lost.
  const [removendo, setRemovendo] = useState<Item | null>(null)
  const [soIncompletos, setSoIncompletos] = useState(false)
  const caixa = useRef<HTMLDivElement>(null)
  // The _id of the last item added by hand. It changes only in adicionar, so opening an existing
  // card does not move the focus into its fields.
  const [novo, setNovo] = useState('')

  // Runs after the render that opened the new card, because its fields are not in the page before
  // that. It focuses the first input or combobox inside data-campos, which leaves out the buttons
  // of the card header. When nothing matches, nothing happens.
  useEffect(() => {
    caixa.current
      ?.querySelector<HTMLElement>(`[data-item="${novo}"] [data-campos] :is(input, [role=combobox])`)
      ?.focus()
  }, [novo])

  // Kept stable between renders because faltaEm depends on it: a new function each time would
  // throw its cache away.
  const nomesDe = useMemo(() => nomesParaCitar(escolhas), [escolhas])
  const faltaEm = useMemo(() => {
    // A cada tecla só muda o item em que se escreve; os outros quinhentos são os mesmos.
    const faltas = new WeakMap<Item, readonly string[]>()
    // The cache is keyed by object identity, so an edited item must be a new object; changing one
    // in place would keep returning its old missing fields. An item with nothing missing stores an
    // empty array, which ?? accepts as a hit, so complete items are not computed again either.
    return (um: Item) => {
      const falta = faltas.get(um) ?? camposQueFaltam(campos, um.valores, nomesDe).map(({ rotulo }) => rotulo)
      faltas.set(um, falta)
      return falta
    }
  }, [campos, nomesDe])
  // An item can have every field filled and still carry an error, so both sources count as
  // incomplete.
  const comErro = new Set(erros.map(erro => erro.item))
  const incompletos = itens.filter(um => faltaEm(um).length || comErro.has(um._id))
  // The open item stays in the filtered view even after its last gap is filled; otherwise the card
  // would vanish while someone is still typing in it.
  const aVista = soIncompletos ? itens.filter(um => um._id === aberto || incompletos.includes(um)) : itens
  /** A empresa ou o cliente de cada um: há postos de mesmo nome. */
  const citadosEm = (um: Item) =>
    campos.flatMap(campo => nomesDe(listaCitada(campo) ?? '')?.get(um.valores[campo.id] ?? '') ?? []).join(' · ')
  // Blocks both ways of adding, by hand and by spreadsheet. Existing items can still be edited and
  // removed.
  const cheia = itens.length >= maximoDeItens(pergunta)
  // The fallback number comes from the full list, not the filtered one. With the filter showing
  // only the untitled items at indexes 2 and 4, they still read Item 3 and Item 5. A title made
  // only of spaces counts as blank.
  const tituloDe = (um: Item) =>
    um.valores[item?.tituloDoItem ?? '']?.trim() || `Item ${itens.findIndex(({ _id }) => _id === um._id) + 1}`

  // The id is created first because the same value must identify the item, open its card and
  // trigger the focus. aoSair is not called here: the item is still empty, and its fields will
  // call it later.
  function adicionar() {
    const _id = idDeItemDaResposta()
    aoMudar([...itens, { _id, valores: {} }])
    setAberto(_id)
    setNovo(_id)
  }
  // There is no field left to blur after a removal, so aoSair is called by hand, and after aoMudar
  // so that it finds the list already changed.
  function remover(um: Item) {
    aoMudar(itens.filter(({ _id }) => _id !== um._id))
    aoSair()
  }

  return (
    <div ref={caixa} className="flex flex-col gap-3">
      {incompletos.length > 0 && itens.length > CABEM_NA_VISTA && (
        <LinhaDeMarcar checked={soIncompletos} aoMudar={setSoIncompletos}>
          Só os {incompletos.length} em que falta algo
        </LinhaDeMarcar>
      )}
      <ListaLonga itens={aVista} idDe={({ _id }) => _id} alturaDoItem={60} className="flex flex-col gap-2 pb-2">
        {um => {
          const titulo = tituloDe(um)
          // The first of these messages replaces the summary line and turns the card to the error
          // style; all of them go down to the fields once the card is open.
          const daqui = erros.filter(erro => erro.item === um._id)
          const falta = faltaEm(um)
          const estaAberto = aberto === um._id
          return (
            <CartaoDeLinha
              data-item={um._id}
              titulo={titulo}
              resumo={daqui[0]?.mensagem ?? (falta.length ? `Falta: ${falta.join(', ')}` : citadosEm(um))}
              destaque={daqui.length ? 'erro' : undefined}
              acoes={
                <>
                  <BotaoRemover
                    aria-label={`Remover ${titulo}`}
                    onClick={() => (Object.values(um.valores).every(semValor) ? remover(um) : setRemovendo(um))}
                  />
                  <BotaoIcone
                    title={estaAberto ? 'Fechar' : 'Abrir'}
                    aria-label={`${estaAberto ? 'Fechar' : 'Abrir'} ${titulo}`}
                    aria-expanded={estaAberto}
                    onClick={() => setAberto(estaAberto ? '' : um._id)}
                  >
                    <ChevronDown aria-hidden size={18} className={juntarClasses(estaAberto && 'rotate-180')} />
                  </BotaoIcone>
                </>
              }
            >
              {estaAberto && (
                <div data-campos>
                  <ValoresDaPergunta
                    campos={campos}
                    valores={um.valores}
                    erros={daqui}
                    escolhas={escolhas}
                    aoMudar={valores =>
                      aoMudar(itens.map(outro => (outro._id === um._id ? { ...um, valores } : outro)))
                    }
                    aoSair={aoSair}
                  />
                </div>
              )}
            </CartaoDeLinha>
          )
        }}
      </ListaLonga>
      <div className="flex flex-wrap gap-2 *:flex-1 *:basis-48">
        <BotaoAdicionar disabled={cheia} onClick={adicionar}>
          Adicionar
        </BotaoAdicionar>
        <Botao
          variante="secundario"
          icone={<FileSpreadsheet aria-hidden size={16} />}
          disabled={cheia}
          onClick={() => setImportando(true)}
        >
          Importar planilha
        </Botao>
      </div>
      {cheia && (
        <p className="text-sm text-slate-600">
          A lista está cheia: {quantidadeComNome(itens.length, 'item', 'itens')}.
        </p>
      )}
      {removendo && (
        <Confirmacao
          pedido={{ titulo: `Remover ${tituloDe(removendo)}?`, tom: 'perigo', confirmar: 'Remover' }}
          responder={sim => {
            // Closing the dialog first is fine: removendo in this closure still holds the item
            // from the render that drew the dialog.
            setRemovendo(null)
            if (sim) remover(removendo)
          }}
        />
      )}
      {importando && (
        <JanelaDaPlanilha
          pergunta={pergunta}
          existentes={itens}
          escolhas={escolhas}
          aoFechar={() => setImportando(false)}
          aoImportar={novos => {
            // Imported rows go after the existing items, in the order they came. As in a removal,
            // aoSair follows aoMudar because no field will lose focus.
            aoMudar([...itens, ...novos])
            aoSair()
            setImportando(false)
          }}
        />
      )}
    </div>
  )
}
