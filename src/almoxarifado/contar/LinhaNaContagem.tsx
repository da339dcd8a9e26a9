/*
 * Draws one line of a count: the item, its size and either a quantity field with step buttons or
 * the bare number. It keeps no state of its own: typing and stepping both go to `aoDigitar`, and
 * the new number comes back through `linha`.
 */
import { Check, Minus, Plus } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { MAIOR_QUANTIDADE } from '../saldos/conferirDocumento'
import { formatarQuantidade } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import type { ItemDoAlmoxarifado, LinhaDaContagem } from '../tiposDoMaterial'
import { comPasso, estaContada } from './contagens'

interface Props {
  /**
   * `aSalvar` marks a number that was typed but not yet saved.
   */
  linha: LinhaDaContagem & { aSalvar: boolean }
  item: ItemDoAlmoxarifado | undefined
  /**
   * False makes the line read-only: the number stays visible, without field, buttons or mark.
   */
  aberta: boolean
  marcada: boolean
  aoDigitar: (contado: number | null) => void
  /**
   * Runs on Enter in the quantity field. The field carries the line's key as `dataChave`, by which
   * the counting screen finds the field that follows.
   */
  aoConfirmar: () => void
}

/**
 * Pending wins over counted: a line with an unsaved number shows the amber dot, and the check
 * appears once nothing is waiting.
 */
const Marca = ({ linha }: Pick<Props, 'linha'>) => (
  <span className="inline-flex size-5 shrink-0 items-center justify-center">
    {linha.aSalvar ? (
      <span title="A salvar" className="size-2 rounded-full bg-amber-500" />
    ) : (
      estaContada(linha) && <Check role="img" aria-label="Contado" size={16} className="text-emerald-700" />
    )}
  </span>
)

export function LinhaNaContagem({ linha, item, aberta, marcada, aoDigitar, aoConfirmar }: Props) {
  // An absent number is treated as null, which means not counted, whereas 0 is a real count of an
  // empty shelf. That is why the test below compares with null: a saved 0 still shows who counted
  // it. While a new number is pending the name is hidden, as it belongs to the saved one.
  const { contado = null, tamanho, porNome, aSalvar } = linha
  // The name kept on the line comes before the one in the register, so the line stays readable
  // even when the item is not found there.
  const nome = linha.nome || item?.nome || 'Item'
  const apoio = [item?.codigo, linha.unidade || item?.unidade].filter(Boolean).join(' · ')
  return (
    <div
      className={juntarClasses(
        'flex flex-wrap items-center gap-x-3 gap-y-2 border-b border-slate-100 px-3 py-2.5',
        marcada && 'bg-marca-50',
      )}
    >
      <div className="flex min-w-0 flex-1 basis-56 items-center gap-3">
        <MiniaturaDoItem item={item} tamanho={48} />
        <div className="min-w-0 flex-1">
          <p className="text-sm font-medium break-words text-slate-900">
            {nome}
            {tamanho && (
              <span className="ml-1.5 rounded border border-slate-300 px-1.5 text-xs font-normal">{tamanho}</span>
            )}
          </p>
          <p className="text-xs text-slate-600">{apoio}</p>
          {contado !== null && !aSalvar && porNome && <p className="text-xs text-slate-600">contado por {porNome}</p>}
        </div>
      </div>
      {aberta ? (
        <div className="ml-auto flex items-center gap-1">
          <BotaoIcone title="Menos um" onClick={() => aoDigitar(comPasso(contado, -1))}>
            <Minus aria-hidden size={18} />
          </BotaoIcone>
          <CampoQuantidade
            grande
            valor={contado}
            max={MAIOR_QUANTIDADE}
            rotulo={['Contado de', nome, tamanho].filter(Boolean).join(' ')}
            dataChave={chaveDaLinha(linha)}
            invalidoApaga
            aoMudar={aoDigitar}
            aoTeclarEnter={aoConfirmar}
          />
          <BotaoIcone title="Mais um" onClick={() => aoDigitar(comPasso(contado, 1))}>
            <Plus aria-hidden size={18} />
          </BotaoIcone>
          <Marca linha={linha} />
        </div>
      ) : (
        <span className="ml-auto text-lg font-semibold text-slate-900 tabular-nums">{formatarQuantidade(contado)}</span>
      )}
    </div>
  )
}
