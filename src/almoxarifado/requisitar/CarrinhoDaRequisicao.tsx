/*
 * Edits the lines being asked for in a requisition: a search adds items, and each row changes its
 * size or quantity or takes itself out. No copy of the lines is kept here, so each change builds a
 * new list for aoMudar and shows up only when the parent passes it back as linhas. The chave of a
 * line ties together its row, its edits and its error. Stock at localId is shown as guidance and
 * does not block a larger request here.
 */
import { Minus, Plus, Trash2 } from 'lucide-react'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { BuscaDeItem } from '../itens/BuscaDeItem'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { SeletorDeTamanho } from '../itens/SeletorDeTamanho'
import { tamanhoDaPessoa } from '../itens/tamanhoDaPessoa'
import { quantidadeComUnidade } from '../itens/textosDoItem'
import { rotuloDaCategoria } from '../saldos/vocabulario'
import type { TamanhosDaPessoa } from '../tiposDoMaterial'
import { comPassoNoPedido, disponivelNo, incluirNaRequisicao, type LinhaPedida } from './carrinho'

const MENOR_QUANTIDADE = 0.001

interface Props {
  linhas: readonly LinhaPedida[]
  aoMudar: (linhas: readonly LinhaPedida[]) => void
  cadastro: CadastroDoAlmox
  localId: string
  medidas: TamanhosDaPessoa | undefined
  erros: ErrosPorCampo<string>
}

/**
 * Gives the key under which a line's error is kept in erros: chave 'x1' becomes 'linha:x1'.
 * Whoever fills in erros has to build the key with this same function, or the message will not
 * reach its row.
 */
export const campoDoPedido = ({ chave }: Pick<LinhaPedida, 'chave'>): string => `linha:${chave}`

/**
 * Items are added through incluirNaRequisicao along with the size tamanhoDaPessoa finds for the
 * person, so a new line can arrive with its size already chosen.
 */
export function CarrinhoDaRequisicao({ linhas, aoMudar, cadastro, localId, medidas, erros }: Props) {
  const { itens, saldos } = cadastro
  // Replaces the line with the same chave and keeps the others, in the same order and as the same
  // objects. An unknown chave changes nothing. The chave stays as it was even when the size
  // changes, so React keeps the row mounted while it is edited.
  const trocar = (nova: LinhaPedida) => aoMudar(linhas.map(linha => (linha.chave === nova.chave ? nova : linha)))
  return (
    <div className="flex flex-col gap-2">
      <BuscaDeItem
        itens={itens}
        saldos={saldos}
        localId={localId}
        aoEscolher={item => aoMudar(incluirNaRequisicao(linhas, item, tamanhoDaPessoa(item, medidas)))}
      />
      {linhas.length ? (
        <ul aria-label="Itens do pedido" className="divide-y divide-slate-100 rounded-lg border border-slate-200">
          {linhas.map(linha => (
            <LinhaDoPedido
              key={linha.chave}
              linha={linha}
              cadastro={cadastro}
              localId={localId}
              medidas={medidas}
              erro={erros[campoDoPedido(linha)]}
              aoTrocar={trocar}
              aoTirar={() => aoMudar(linhas.filter(({ chave }) => chave !== linha.chave))}
            />
          ))}
        </ul>
      ) : (
        <p className="text-sm text-slate-600">
          Busque o item pelo nome ou código e toque nele para incluir. O tamanho da pessoa vem marcado com um ponto
          verde.
        </p>
      )}
    </div>
  )
}

interface PropsDaLinha extends Pick<Props, 'cadastro' | 'localId' | 'medidas'> {
  linha: LinhaPedida
  erro: ErrosPorCampo<string>[string]
  /**
   * Takes the whole line and not just the changed field, which is why the row spreads linha before
   * overriding one value; without the spread the chave would be lost.
   */
  aoTrocar: (linha: LinhaPedida) => void
  aoTirar: () => void
}

/**
 * Draws one line and sends each edit up as a complete new line. The item may be missing from the
 * catalogue: the code, category and size selector then disappear and the unit falls back to 'un',
 * but the quantity can still be changed and the line removed.
 */
function LinhaDoPedido({ linha, cadastro, localId, medidas, erro, aoTrocar, aoTirar }: PropsDaLinha) {
  const { itemId, tamanho, quantidade } = linha
  const item = cadastro.itensPorId.get(itemId)
  const saldo = cadastro.saldos.get(itemId)
  // Empty entries are dropped, so ['', 'P', 'M'] offers two sizes. A grade with nothing but empty
  // entries counts as none, and the row then shows the stock without asking for a size.
  const grade = item?.grade?.filter(Boolean) ?? []
  const nome = item?.nome ?? seNaoVeio('almox_itens', 'Item removido do cadastro')
  // The text shows this clamped at 0, while the warning compares the raw value with the request.
  // With 3 available and 5 asked, the row shows 3 and warns that less may be approved; with -2 and
  // 1 it shows 0 and warns too. An empty quantity counts as 0, so it brings no warning while stock
  // is zero or more.
  const disponivel = disponivelNo(saldo, localId, tamanho)
  return (
    <li data-erro-no-campo={erro ? '' : undefined} className="flex flex-col gap-2 px-3 py-2.5">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <div className="flex min-w-0 flex-1 basis-52 items-center gap-3">
          <MiniaturaDoItem item={item} />
          <div className="min-w-0">
            <p className="text-sm font-medium break-words text-slate-900">{nome}</p>
            {item && (
              <p className="text-xs text-slate-600">
                {[item.codigo, rotuloDaCategoria(item.categoria)].filter(Boolean).join(' · ')}
              </p>
            )}
            <p className="text-xs text-slate-600">
              {grade.length > 0 && !tamanho
                ? 'Escolha o tamanho'
                : `Disponível agora: ${quantidadeComUnidade(Math.max(disponivel, 0), item?.unidade || 'un')}${
                    disponivel < (quantidade ?? 0) ? ' — a aprovação pode ser menor' : ''
                  }`}
            </p>
          </div>
        </div>
        <div className="ml-auto flex items-center gap-1">
          <BotaoIcone
            title="Diminuir"
            onClick={() => aoTrocar({ ...linha, quantidade: comPassoNoPedido(quantidade, -1) })}
          >
            <Minus aria-hidden size={16} />
          </BotaoIcone>
          <CampoQuantidade
            valor={quantidade}
            min={MENOR_QUANTIDADE}
            rotulo={`Quantidade de ${nome}`}
            className="w-20!"
            aoMudar={nova => aoTrocar({ ...linha, quantidade: nova })}
          />
          <BotaoIcone
            title="Aumentar"
            onClick={() => aoTrocar({ ...linha, quantidade: comPassoNoPedido(quantidade, 1) })}
          >
            <Plus aria-hidden size={16} />
          </BotaoIcone>
          <BotaoIcone title="Tirar do carrinho" onClick={aoTirar}>
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        </div>
      </div>
      {item && grade.length > 0 && (
        <SeletorDeTamanho
          tamanhos={grade}
          valor={tamanho}
          sugerido={tamanhoDaPessoa(item, medidas)}
          disponivel={um => disponivelNo(saldo, localId, um)}
          aoMudar={novo => aoTrocar({ ...linha, tamanho: novo })}
        />
      )}
      {erro && (
        <p role="alert" className="text-xs text-red-700">
          {erro}
        </p>
      )}
    </li>
  )
}
