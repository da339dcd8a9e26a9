/*
 * Edits the list of items on a stock document without holding the list itself: the lines come in
 * as a prop, and adding, changing or removing one sends a whole new list up through `aoMudar`.
 * Items arrive by search or by a scanned code, and both paths end in `incluir`, which leaves the
 * merging to `incluirNoCarrinho`. The state kept here is limited to whether the reader is open and
 * the last scan notice. Each line is then drawn with its sizes, available stock, total asked and
 * error, worked out again on each render.
 */
import { vibrar } from '@nuvem/cliente/aparelho'
import { Camera, X } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { BuscaDeItem } from '../itens/BuscaDeItem'
import { tamanhoDaPessoa } from '../itens/tamanhoDaPessoa'
import { quantidadeComUnidade } from '../itens/textosDoItem'
import { chaveDaLinha } from '../saldos/saldo'
import type { DestinoDoAlmoxarifado, ItemDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import {
  type ContextoDoCarrinho,
  disponivelNoLocal,
  incluirNoCarrinho,
  type LinhaDoCarrinho,
  lerParaOCarrinho,
  pedidoPorItem,
  quantidadeNoCarrinho,
  tamanhosDoItem,
} from './carrinho'
import { campoDaLinha, tiraDoEstoque } from './documentoDoFormulario'
import { LinhaNoCarrinho } from './LinhaNoCarrinho'

/**
 * `lazy` expects a module with a `default` export, so the named component is wrapped in one. The
 * import starts when the reader is first rendered, after the button is pressed.
 */
const LeitorContinuo = lazy(async () => ({
  default: (await import('@/data/aparelho/LeitorContinuo')).LeitorContinuo,
}))

/**
 * The reader is mounted with `semVibrar`, so the buzz comes from `receberLeitura`, after the code
 * has been accepted and the line added.
 */
const VIBRACAO_MS = 30

export interface PropsDoCarrinho {
  tipo: TipoDeMovimentoDoAlmoxarifado
  linhas: readonly LinhaDoCarrinho[]
  /**
   * Takes the complete new list, not a difference. The lines are readonly, so `with` and
   * `toSpliced` build copies and leave the current array intact.
   */
  aoMudar: (linhas: readonly LinhaDoCarrinho[]) => void
  cadastro: CadastroDoAlmox
  localId: string
  hoje: Dia
  destino: DestinoDoAlmoxarifado | null
  destinoEhFreelancer: boolean
  veValores: boolean
  /** Por item e tamanho (`chaveDaLinha`). */
  reservaDaRequisicao?: ReadonlyMap<string, number>
  /**
   * When false, the search and the scan button are gone and the empty text changes, but the lines
   * already there can still be edited or removed.
   */
  podeIncluir?: boolean
  /** O mais que se pode entregar, pela chave da linha. */
  teto?: ReadonlyMap<string, number>
  /**
   * Looked up by `campoDaLinha(linha)`, so each message lands beside its own line.
   */
  erros?: ErrosPorCampo<string>
}

export function CarrinhoDoDocumento({
  tipo,
  linhas,
  aoMudar,
  cadastro,
  localId,
  hoje,
  destino,
  destinoEhFreelancer,
  veValores,
  reservaDaRequisicao,
  podeIncluir = true,
  teto,
  erros = {},
}: PropsDoCarrinho) {
  const [lendo, setLendo] = useState(false)
  // Null means no notice. `recusado` chooses between an urgent alert and a quiet status.
  const [lido, setLido] = useState<{ texto: string; recusado: boolean } | null>(null)
  const { itens, itensPorId, saldos, tamanhosPorPessoa } = cadastro
  const contexto: ContextoDoCarrinho = { tipo, destino, hoje, saldos, tamanhosPorPessoa }
  // O que é da pessoa enquanto trabalha aqui não se entrega em nome de quem trabalha por diária.
  const oferecidos =
    tipo === 'saida' && destinoEhFreelancer ? itens.filter(({ natureza }) => natureza !== 'pessoal') : itens
  // Read back through `chaveDaLinha`, so lines that share item and size get the same total; a key
  // with no entry counts as 0.
  const pedidos = pedidoPorItem(linhas)

  // Returns the resulting line because `linhas` still holds the old list until the parent renders
  // again, and the scan notice needs the new quantity.
  function incluir(item: ItemDoAlmoxarifado, tamanho: string | null): LinhaDoCarrinho {
    const { linhas: novas, linha } = incluirNoCarrinho(linhas, item, tamanho, contexto)
    aoMudar(novas)
    return linha
  }

  function receberLeitura(texto: string) {
    const leitura = lerParaOCarrinho(texto, itens, tipo)
    // A refusal ends here: the cart is untouched, the device stays still, and the reason is shown
    // as an alert.
    if ('recusa' in leitura) {
      setLido({ texto: leitura.recusa, recusado: true })
      return
    }
    const { item } = leitura
    const linha = incluir(item, leitura.tamanho)
    vibrar(VIBRACAO_MS)
    const quantos = quantidadeComUnidade(quantidadeNoCarrinho(linha), item.unidade)
    // A line with size "42" gives " (42)" after the name; a line without size gives nothing.
    const tamanho = linha.tamanho ? ` (${linha.tamanho})` : ''
    setLido({ texto: `${item.nome}${tamanho}: ${quantos} no carrinho.`, recusado: false })
  }

  return (
    <div className="flex flex-col gap-3">
      {podeIncluir && (
        <BuscaDeItem
          itens={oferecidos}
          saldos={saldos}
          localId={localId}
          soAtivos={tipo !== 'devolucao' && tipo !== 'ajuste'}
          aoEscolher={item => {
            setLido(null)
            incluir(item, null)
          }}
          acessorio={
            <Botao
              variante="secundario"
              icone={<Camera aria-hidden size={16} />}
              aria-pressed={lendo}
              onClick={() => {
                setLido(null)
                setLendo(!lendo)
              }}
            >
              {lendo ? 'Parar de ler' : 'Ler código'}
            </Botao>
          }
        />
      )}
      {lendo && (
        <Suspense fallback={<Esqueleto linhas={3} />}>
          <LeitorContinuo abrirCamera semVibrar aoLer={receberLeitura} />
        </Suspense>
      )}
      {lido && (
        <Aviso
          gravidade={lido.recusado ? 'impede' : 'certo'}
          papel={lido.recusado ? 'alert' : 'status'}
          acoes={
            <BotaoIcone title="Fechar" onClick={() => setLido(null)}>
              <X aria-hidden size={16} />
            </BotaoIcone>
          }
        >
          {lido.texto}
        </Aviso>
      )}
      {linhas.length === 0 ? (
        <p className="rounded-lg border border-dashed border-slate-300 px-4 py-6 text-center text-sm text-pretty text-slate-600">
          {podeIncluir
            ? 'Nenhum item ainda. Busque pelo nome ou toque em “Ler código” (etiqueta ou código de barras) — ler o mesmo código de novo soma uma unidade.'
            : 'Nenhum item a atender.'}
        </p>
      ) : (
        <ul aria-label="Itens do documento" className="flex flex-col gap-2">
          {linhas.map((linha, lugar) => {
            const item = itensPorId.get(linha.itemId)
            const saldo = saldos.get(linha.itemId)
            // An item absent from the register gives no sizes, yet its line is still drawn. A size
            // already on the line is appended when the list lacks it: with 38 and 40 known and 42
            // on the line, the choices are 38, 40, 42, so the current one stays selectable.
            const tamanhos = item ? tamanhosDoItem(item, saldo) : []
            return (
              <LinhaNoCarrinho
                key={linha.chave}
                tipo={tipo}
                linha={linha}
                item={item}
                tamanhos={linha.tamanho && !tamanhos.includes(linha.tamanho) ? [...tamanhos, linha.tamanho] : tamanhos}
                sugerido={
                  item && destino?.tipo === 'pessoa'
                    ? tamanhoDaPessoa(item, tamanhosPorPessoa.get(destino.funcionarioId))
                    : null
                }
                hoje={hoje}
                disponivel={
                  tiraDoEstoque(tipo)
                    ? tamanho =>
                        disponivelNoLocal({ itemId: linha.itemId, tamanho }, saldo, localId, reservaDaRequisicao)
                    : null
                }
                pedido={pedidos.get(chaveDaLinha(linha)) ?? 0}
                veValores={veValores}
                erro={erros[campoDaLinha(linha)]}
                teto={teto?.get(linha.chave)}
                aoMudar={nova => aoMudar(linhas.with(lugar, nova))}
                aoTirar={() => aoMudar(linhas.toSpliced(lugar, 1))}
              />
            )
          })}
        </ul>
      )}
    </div>
  )
}
