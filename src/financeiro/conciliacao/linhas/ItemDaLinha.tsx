/*
 * Draws one row of the statement list, with its checkbox, amount, origin, status and buttons. The
 * row keeps no state: the mark and the opening of the drawer belong to the parent, while the
 * direct reconciliation goes through the shared actions. Whether the line is done decides most of
 * the row, from the checkbox to the text of the last button. The title and the last button both
 * lead to the drawer, and the shortcut button settles the line without opening it.
 */
import { ArrowDownLeft, ArrowUpRight, Check } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { comSinal } from '@/data/texto/dinheiro'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Bancada } from './bancada'
import { girando, Razoes, SeloDaLinha } from './pecas'
import { razoesDaProposta } from './razoes'
import { descricaoDaLinha, estaFeita, type LinhaNaTela } from './tipos'

interface Props {
  linha: LinhaNaTela
  bancada: Bancada
  /**
   * The parent owns the mark. The row reports the wanted new value through aoMudar and shows
   * whatever comes back in checked.
   */
  marca: { checked: boolean; aoMudar: (marcada: boolean) => void }
  aoAbrir: () => void
}

/**
 * Missing parts are dropped before joining, so no stray separator appears: an employee's line with
 * neither payee nor document gives just the day and "funcionário", with one " · " between them.
 */
const origemDaLinha = ({ data, favorecido, documento, funcionario }: LinhaNaTela) =>
  [diaBr(data), favorecido, documento && `${documento.tipo} ${documento.mascarado}`, funcionario && 'funcionário']
    .filter(Boolean)
    .join(' · ')

export function ItemDaLinha({ linha, bancada, marca, aoAbrir }: Props) {
  const { trabalho, dados, acoes } = bancada
  const { sugestaoUnica, valorCentavos, alerta } = linha
  const feita = estaFeita(linha)
  // A settled line is not looked up, since the hint about a grouped charge only helps while there
  // is still something to choose.
  const cobranca = feita ? null : dados.cobrancaDaLinha(linha.transacao)
  // Money in takes the arrow pointing down and left. Zero is not above zero, so it gets the
  // outgoing arrow and the neutral colour.
  const Seta = valorCentavos > 0 ? ArrowDownLeft : ArrowUpRight
  // The checkbox ignores a leftover mark once the line is done, because the parent's set of ids
  // may still hold it. The shortcut needs all of these at once: a single suggestion, the situation
  // "exata", no repeat alert and a statement open to changes. With an alert the person has to go
  // through the drawer, where the possible repeat is explained. While any line is being worked on
  // the shortcut is disabled, but the spinner shows only in the row whose fitid matches ocupado.
  return (
    <div className="flex gap-1 border-b border-slate-200 py-2.5 pr-3 hover:bg-slate-50">
      <label className="-mt-2 flex size-10 shrink-0 items-center justify-center">
        <input
          type="checkbox"
          aria-label={`Marcar ${descricaoDaLinha(linha)}`}
          checked={marca.checked && !feita}
          disabled={feita || trabalho.somenteLeitura}
          onChange={({ target }) => marca.aoMudar(target.checked)}
          className="size-4 accent-marca-600"
        />
      </label>
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <button type="button" onClick={aoAbrir} className="grid grid-cols-[1fr_auto] items-start gap-x-3 text-left">
          <span className="min-w-0 text-sm font-medium break-words text-slate-900">{descricaoDaLinha(linha)}</span>
          <span
            className={juntarClasses(
              'flex items-center gap-1 text-sm font-semibold whitespace-nowrap tabular-nums',
              valorCentavos > 0 ? 'text-emerald-700' : 'text-slate-900',
            )}
          >
            <Seta aria-hidden size={14} />
            {comSinal(valorCentavos)}
          </span>
          <span className="col-span-2 text-xs text-slate-600">{origemDaLinha(linha)}</span>
        </button>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
          <div className="flex min-w-0 flex-1 basis-72 flex-wrap items-center gap-x-2 gap-y-1 text-sm text-slate-700">
            <SeloDaLinha situacao={linha.situacao} />
            {alerta && <AvisoEmLinha>pode ser a mesma transação já baixada</AvisoEmLinha>}
            {cobranca && <AvisoEmLinha>parece pagamento de cobrança agrupada — veja as opções</AvisoEmLinha>}
            <span className="min-w-0 break-words empty:hidden">
              {feita && <Check aria-hidden size={14} className="mr-1 inline text-emerald-700" />}
              {linha.feitoTexto ?? linha.sugestaoTexto}
            </span>
            <Razoes razoes={razoesDaProposta(linha, dados.sobreOTitulo)} />
          </div>
          <div className="flex flex-wrap gap-2">
            {sugestaoUnica && linha.situacao === 'exata' && !alerta && !trabalho.somenteLeitura && (
              <Botao
                variante="escritorio"
                icone={trabalho.ocupado === linha.fitid ? girando : <Check aria-hidden size={14} />}
                disabled={!!trabalho.ocupado}
                onClick={() => acoes.conciliarComTitulo(linha, sugestaoUnica)}
              >
                Conciliar com a sugestão
              </Botao>
            )}
            <Botao variante="escritorio" onClick={aoAbrir}>
              {feita ? 'Ver o que foi feito' : 'Ver opções e explicação'}
            </Botao>
          </div>
        </div>
      </div>
    </div>
  )
}
