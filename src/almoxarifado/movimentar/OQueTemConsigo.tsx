/*
 * Lists what a person or post still holds, so that each thing can be put in the return cart with
 * one tap. It reads a single stored document for the holder, brings it to today's date and drops
 * what has no quantity left. Tapping hands the whole posse to the parent, which builds the line;
 * the updated linhas then come back and turn that button off.
 */
import type { Dia } from '@/data/calendario/dias'
import { useDoc } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { dataDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import { type PosseDoAlmox, type QuemTem, temDeVoltar } from '../saldos/posse'
import { idDaPosse, possesDeHoje } from '../saldos/posseGuardada'
import type { LinhaDoCarrinho } from './carrinho'

interface Props {
  quem: QuemTem
  cadastro: CadastroDoAlmox
  hoje: Dia
  linhas: readonly LinhaDoCarrinho[]
  aoDevolver: (posse: PosseDoAlmox) => void
}

/** O que se pode devolver, com um toque para cada coisa. */
export function OQueTemConsigo({ quem, cadastro, hoje, linhas, aoDevolver }: Props) {
  const { data, carregando, erro, semCopia } = useDoc('almox_posses', idDaPosse(quem))
  if (carregando) return <Esqueleto linhas={3} />
  if (erro) return <ErroComTentar mensagem={`Não consegui ler o que consta: ${motivoDoErro(erro)}.`} />
  // No connection and no local copy is told apart from an empty result. Without this branch the
  // code would go on to say that nothing is held, which nobody could know at that point.
  if (semCopia)
    return <p className="text-sm text-slate-600">Sem sinal, não dá para ver o que consta. Busque os itens abaixo.</p>
  // A holder without a stored document has nothing, hence the empty list. The rest is recalculated
  // for the given day and kept when more than 0 remains, so something fully returned disappears.
  const comEle = data ? possesDeHoje([data], hoje).filter(posse => posse.comEle > 0) : []
  // O que se gasta também pode sobrar e voltar, mas vem depois do que se cobra.
  const posses = [...comEle.filter(temDeVoltar), ...comEle.filter(posse => !temDeVoltar(posse))]
  if (!posses.length)
    return (
      <p className="text-sm text-slate-600">Nada consta com {quem.tipo === 'pessoa' ? 'esta pessoa' : 'este posto'}.</p>
    )
  return (
    <ul
      aria-label="O que tem consigo"
      className="flex flex-col divide-y divide-slate-100 rounded-lg border border-slate-200"
    >
      {posses.map(posse => {
        const { itemId, tamanho, itemNome, ultimaEntrega, devolverAte } = posse
        // May be missing when the item has left the catalogue. The row then uses the name stored
        // with the posse, and its button stays disabled, because the parent needs the item to
        // build the line.
        const item = cadastro.itensPorId.get(itemId)
        // Size is part of the match: boots 42 in the cart leave boots 40 free to return. Items
        // without a size match through null on both sides.
        const noCarrinho = linhas.some(linha => linha.itemId === itemId && linha.tamanho === tamanho)
        return (
          <li key={`${itemId}|${tamanho}`} className="flex items-center gap-3 px-3 py-2">
            <MiniaturaDoItem item={item} />
            <div className="min-w-0 flex-1">
              <p className="text-sm font-medium break-words text-slate-900">
                {item?.nome ?? itemNome}
                {tamanho && ` · ${tamanho}`} {posse.atrasado && <Selo tom="grave">Atrasado</Selo>}
              </p>
              <p className="text-xs text-slate-600">
                {quantidadeComUnidade(posse.comEle, item?.unidade)} com ele · entregue em {dataDoAlmox(ultimaEntrega)}
                {devolverAte && ` · devolver até ${dataDoAlmox(devolverAte)}`}
              </p>
            </div>
            <Botao variante="escritorio" disabled={noCarrinho || !item} onClick={() => aoDevolver(posse)}>
              {noCarrinho ? 'No carrinho' : 'Devolver'}
            </Botao>
          </li>
        )
      })}
    </ul>
  )
}
