/*
 * Draws one line of a requisition: what was asked, approved and delivered, what the location has
 * available, and the field that the current mode calls for. It holds no state, so the quantity and
 * the return date come from the parent and go back through callbacks. The mode alone does not open
 * the delivery field: the requisition must also be awaiting delivery and the line must still have
 * something to deliver.
 */
import { hoje } from '@/data/calendario/fuso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { quantidadeComUnidade } from '../itens/textosDoItem'
import { MAIOR_APROVACAO } from '../saldos/decidirRequisicao'
import { formatarQuantidade } from '../saldos/quantidades'
import { faltaEntregar } from '../saldos/requisicao'
import type { EstadoDaRequisicao, LinhaDaRequisicao } from '../tiposDoMaterial'
import { disponivelNo } from './carrinho'

/**
 * In 'ver' the line has no fields; the other two modes share quantidade and aoMudar, with a
 * different ceiling in each.
 */
export type ModoDaRequisicao = 'ver' | 'aprovar' | 'entregar'

interface Props {
  linha: LinhaDaRequisicao
  estado: EstadoDaRequisicao
  localId: string
  cadastro: CadastroDoAlmox
  modo: ModoDaRequisicao
  /** O que se aprova ou se entrega agora. */
  quantidade: number | null
  aoMudar: (quantidade: number | null) => void
  devolverAte: string
  aoMudarADevolucao: (dia: string) => void
  /**
   * False and null are accepted so that the parent can pass a condition joined to a message with
   * &&.
   */
  erroNaDevolucao?: string | false | null
}

export function LinhaDaRequisicaoAberta(props: Props) {
  const { linha, estado, localId, cadastro, modo, quantidade, aoMudar, devolverAte } = props
  const { itemId, tamanho, unidade, foto, aprovada, atendida = 0 } = linha
  // Undefined when the item is not in the catalogue map, hence the optional reads below; the
  // line's own name and photo come first and the catalogue only fills gaps.
  const item = cadastro.itensPorId.get(itemId)
  const nome = linha.nome || item?.nome || 'Item'
  const esperaEntrega = estado === 'aprovada' || estado === 'parcial'
  const falta = faltaEntregar(linha)
  // A remainder counts only after approval. In any other state the line shows no missing amount
  // and offers no delivery field, whatever faltaEntregar returns.
  const faltaAqui = esperaEntrega && falta > 0
  // Stock minus what is reserved, so it can be negative: 3 in stock with 5 reserved gives -2. The
  // text clamps that to 0, in red, but the approval warning compares with the raw -2. The warning
  // does not block: the field's ceiling comes from the quantity asked, not from the stock.
  const disponivel = disponivelNo(cadastro.saldos.get(itemId), localId, tamanho)
  // Only a loaned item asks for a return date, and only while the quantity to deliver is above
  // zero; clearing the quantity hides the date field.
  const emprestado = item?.natureza === 'emprestimo'
  return (
    <li className="flex flex-wrap items-start gap-x-3 gap-y-2 py-3">
      <MiniaturaDoItem item={{ categoria: item?.categoria, fotos: foto ? [foto] : item?.fotos }} />
      <div className="min-w-0 flex-1 basis-48">
        <p className="text-sm font-medium break-words text-slate-900">
          {nome}
          {tamanho && (
            <span className="ml-1.5 rounded border border-slate-300 px-1.5 text-xs font-normal">{tamanho}</span>
          )}
        </p>
        <p className="text-xs text-slate-600">
          Pedida {quantidadeComUnidade(linha.quantidade, unidade)}
          {aprovada !== undefined &&
            ` · aprovada ${formatarQuantidade(aprovada)} · atendida ${formatarQuantidade(atendida)}`}
          {faltaAqui && (
            <>
              {' · '}
              <b>falta {formatarQuantidade(falta)}</b>
            </>
          )}
        </p>
        {estado !== 'atendida' && estado !== 'recusada' && estado !== 'cancelada' && (
          <p className="text-xs text-slate-600">
            Disponível hoje:{' '}
            <span className={disponivel <= 0 ? 'font-medium text-red-700' : undefined}>
              {formatarQuantidade(Math.max(disponivel, 0))}
            </span>
            {faltaAqui && ` (fora os ${formatarQuantidade(falta)} reservados para esta)`}
          </p>
        )}
      </div>
      {modo === 'aprovar' && (
        <div className="ml-auto text-right">
          <CampoQuantidade
            valor={quantidade}
            max={linha.quantidade * MAIOR_APROVACAO}
            rotulo={`Aprovar de ${nome}`}
            aoMudar={aoMudar}
          />
          {(quantidade ?? 0) > disponivel && <p className="mt-0.5 text-xs text-amber-800">acima do disponível</p>}
        </div>
      )}
      {modo === 'entregar' && faltaAqui && (
        <div className="ml-auto flex flex-wrap items-start justify-end gap-3">
          {emprestado && (quantidade ?? 0) > 0 && (
            <CampoForm label="Devolver até" error={props.erroNaDevolucao} className="w-40">
              <CampoData min={hoje()} value={devolverAte} aoMudar={props.aoMudarADevolucao} />
            </CampoForm>
          )}
          <div className="text-right">
            <CampoQuantidade valor={quantidade} max={falta} rotulo={`Entregar agora de ${nome}`} aoMudar={aoMudar} />
            <p className="mt-0.5 text-xs text-slate-600">de {formatarQuantidade(falta)}</p>
          </div>
        </div>
      )}
    </li>
  )
}
