/*
 * Lists the cash movements one per row, with a link to the record behind them, and, during a
 * rehearsal, the running balance and a box to take the movement in or out. The rows arrive already
 * calculated: nothing here adds up balances, and a click only reports the movement id through the
 * callback. Long lists are cut until the user opens them, unless the caller asks for the whole.
 */
import { useMemo, useState } from 'react'
import { Link } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { Botao } from '@/data/ui/pagina/Botao'
import { enderecoDoFinanceiroDosEventos } from '@/eventos/financeiro/secoes'
import type { LinhaDoEnsaio } from '../ensaio'
import type { MovimentoDeCaixa } from '../movimentos'
import { corDoSaldo } from './corDoSaldo'

/**
 * The same number serves the cut, the test for showing the button and the button's text, so the
 * three agree.
 */
const A_VISTA = 25

export interface EnsaioNaLista {
  reservaCentavos: number
  /** Ausente, a linha mostra o saldo, mas não se marca. */
  alternar?: (id: string) => void
}

/**
 * Gives the page where the movement can be opened, or null when there is no reference, and then
 * the description is plain text. The order of the tests counts: an event movement goes to the
 * events pages whatever its id, and an id starting with "fixa-" leads to the fixed bills before
 * the general rule could send it to a single expense.
 */
function enderecoDe({ id, origem, referenciaId, deEvento }: MovimentoDeCaixa): string | null {
  if (!referenciaId) return null
  if (deEvento) return enderecoDoFinanceiroDosEventos(origem === 'fatura' ? 'faturas' : 'diarias')
  if (id.startsWith('fixa-')) return '/app/contas-fixas'
  return `/app/${origem === 'fatura' ? 'faturas' : 'despesas'}?id=${encodeURIComponent(referenciaId)}`
}

/**
 * The hint tells what the click will do, so it depends on the current state: a row already out
 * offers to come back, a receipt in the count offers to simulate that it does not come in, and a
 * payment offers to be postponed.
 */
function dicaDaMarca({ conta, movimento }: LinhaDoEnsaio): string {
  if (!conta) return 'fora da conta — clique para incluir'
  return movimento.entrada
    ? 'na conta — clique para simular que este dinheiro NÃO entra'
    : 'na conta — clique para adiar no ensaio'
}

/**
 * The row has three forms: without ensaio it shows no balance and no box; with ensaio but no
 * alternar it shows the balance; with both it can also be ticked. A row out of the count stays in
 * the list, marked by a class, so it can be ticked again.
 */
function Linha({ linha, cliente, ensaio }: { linha: LinhaDoEnsaio; cliente?: string; ensaio: EnsaioNaLista | null }) {
  const { movimento, conta, saldoDepoisCentavos, viraONegativo } = linha
  const descricao = cliente ? `${cliente} — ${movimento.descricao}` : movimento.descricao
  const { id, nota, entrada, valorCentavos, data, situacao } = movimento
  const endereco = enderecoDe(movimento)
  return (
    <li className={juntarClasses('flex items-start gap-3 py-2 text-sm', !conta && 'apagado')}>
      {ensaio?.alternar && (
        <CaixaDaLinha
          rotulo={descricao}
          title={dicaDaMarca(linha)}
          checked={conta}
          aoMudar={() => ensaio.alternar?.(id)}
          className="relative top-0.5"
        />
      )}
      <span role="img" aria-label={entrada ? 'entra' : 'sai'} className={entrada ? 'text-emerald-700' : 'text-red-700'}>
        {entrada ? '↑' : '↓'}
      </span>
      <div className="min-w-0 flex-1 break-words">
        <p className="font-medium text-slate-900">
          {endereco ? (
            <Link to={endereco} className="hover:underline">
              {descricao}
            </Link>
          ) : (
            descricao
          )}
        </p>
        {nota && <p className="text-xs text-slate-600">{nota}</p>}
      </div>
      <div className="shrink-0 text-right text-xs tabular-nums text-slate-600">
        <p className={juntarClasses('text-sm font-semibold', entrada ? 'text-emerald-700' : 'text-slate-900')}>
          {entrada ? '+' : '−'} {formatarCentavos(valorCentavos)}
        </p>
        <p className={situacao === 'atrasado' ? 'text-red-700' : undefined}>
          {diaBr(data)}
          {situacao === 'atrasado' && ' · vencido'}
        </p>
        {ensaio && (
          <p className={corDoSaldo(saldoDepoisCentavos, ensaio.reservaCentavos)}>
            saldo {formatarCentavos(saldoDepoisCentavos)}
          </p>
        )}
        {ensaio && viraONegativo && <p className="font-semibold text-red-700">← vira aqui</p>}
      </div>
    </li>
  )
}

interface Props {
  linhas: readonly LinhaDoEnsaio[]
  /**
   * Shows all the rows and removes the button, whatever the state of aberta.
   */
  inteira: boolean
  /**
   * Null hides the balance, the box and the mark of the row where the cash turns negative.
   */
  ensaio: EnsaioNaLista | null
}

export function ListaDeMovimentos({ linhas, inteira, ensaio }: Props) {
  const [aberta, setAberta] = useState(false)
  const { data: cadastrados } = useCollection('clientes')
  const { data: contratantes } = useCollection('eventos_clientes')
  // Names come from two collections, registered clients and event clients, joined in one lookup by
  // id. The memo avoids rebuilding it when the list is merely opened or closed.
  const clientes = useMemo(
    () => mapaPorId<{ id: string; nome: string }>([...contratantes, ...cadastrados]),
    [contratantes, cadastrados],
  )
  // This return has to stay below the hooks, because React requires the same hooks in the same
  // order on all renders, with or without rows.
  if (!linhas.length) return <p className="py-6 text-center text-sm text-slate-600">Nada previsto no período.</p>
  // With 40 rows, 25 appear and the button offers the other 15; with exactly 25 there is no
  // button. Movement ids are the React keys, so they must be unique in the list.
  return (
    <>
      <ul aria-label="Movimentos" className="divide-y divide-slate-100">
        {(inteira || aberta ? linhas : linhas.slice(0, A_VISTA)).map(linha => (
          <Linha
            key={linha.movimento.id}
            linha={linha}
            cliente={clientes.get(linha.movimento.clienteId ?? '')?.nome}
            ensaio={ensaio}
          />
        ))}
      </ul>
      {!inteira && linhas.length > A_VISTA && (
        <Botao variante="fantasma" onClick={() => setAberta(!aberta)}>
          {aberta ? `mostrar só os ${A_VISTA} primeiros` : `ver os outros ${linhas.length - A_VISTA} movimento(s)`}
        </Botao>
      )}
    </>
  )
}
