/*
 * Draws one row of the list of items to be billed: a checkbox for the batch, a summary that acts
 * as a button and, once opened, a block with amounts, references and actions. The reason that
 * keeps an item from being chosen is worked out first, and that one text then disables the
 * checkbox, fills its tooltip and serves as its description. The row itself keeps just whether it
 * is open; the selection belongs to the parent, which passes the flag in and is told of changes.
 * The phrase list and the registration block are exported because the batch preview shows them for
 * the same items.
 */
import { useId, useState } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { comPontoFinal, juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Valores } from '@/data/ui/pagina/Valores'
import { ROTULOS_DA_ORIGEM, retencoesDaLinha } from '../../emitir/leituraDoAFaturar'
import type { ItemAFaturar } from '../../emitir/tipos'
import { prazoDoCliente } from '../janelasDoAFaturar'
import type { PropsComLeitura } from '../MolduraDoAFaturar'
import { CompletarCadastro } from './CompletarCadastro'

/**
 * Whatever the parent receives from the central and its reading travels down whole, so the nested
 * pieces can be fed by spreading the props.
 */
type PropsDoItem = PropsComLeitura & { item: ItemAFaturar }

/**
 * Gives the reason an item stays out of the batch, or undefined when it may be chosen, so callers
 * use the text itself as the flag. The event test comes first: a blocked event gets the event
 * sentence and its own reasons are left out here. For a blocked item the reasons are joined, so
 * 'A' and 'B' reach comPontoFinal as 'A; B'. The fixed prefix keeps the result truthy even when
 * the list of reasons is empty.
 */
export function porQueNaoSeEscolhe({ origem, situacao, motivos }: ItemAFaturar): string | undefined {
  if (origem === 'evento') return 'Evento: fature no Financeiro dos Eventos.'
  return situacao === 'bloqueado' ? `Bloqueada: ${comPontoFinal(motivos.join('; '))}` : undefined
}

/**
 * The phrase itself is the React key, so the phrases of one list must differ from each other. An
 * empty list still renders its element, which the empty:hidden class takes out of the layout;
 * callers can therefore pass any list without testing its length.
 */
export const Frases = ({ frases, marca, cor }: { frases: readonly string[]; marca: string; cor: string }) => (
  <ul className={juntarClasses('text-sm empty:hidden', cor)}>
    {frases.map(frase => (
      <li key={frase}>
        {marca} {frase}
      </li>
    ))}
  </ul>
)

/**
 * Either id may be absent on an item. The lookup needs a string, hence the fallback, and a lookup
 * that finds nothing hands undefined on to CompletarCadastro.
 */
export const CadastroDaLinha = ({ item, central, leitura }: PropsDoItem) => (
  <CompletarCadastro
    cliente={central.clientesPorId.get(item.clienteId ?? '')}
    contrato={central.contratosPorId.get(item.contratoId ?? '')}
    config={leitura.config}
  />
)

/**
 * Mounted while the row is open, so closing the row discards whatever state its children hold.
 * Entries that do not apply are given false or undefined in place of a text, such as a glosa of
 * zero or a missing adjustment. Withholdings are spread between gross and net so that the column
 * reads as a subtraction.
 */
function DetalheDaLinha(props: PropsDoItem) {
  const { item, central } = props
  // Held in constants so that the check before the button still counts inside its click handler;
  // TypeScript would forget the check on a property there.
  const { reajusteAplicado: reajuste, faturaPrevistaId, contratoId } = item
  return (
    <div className="flex flex-col gap-3 pt-2">
      <div className="grid grid-cols-1 gap-x-10 gap-y-3 md:grid-cols-2">
        <Valores
          linhas={[
            ['Previsto', item.origem !== 'avulsa' && formatarCentavos(item.previstoCentavos)],
            ['Glosas', item.glosaCentavos > 0 && `− ${formatarCentavos(item.glosaCentavos)}`],
            ['Bruto', formatarCentavos(item.brutoCentavos), true],
            ...retencoesDaLinha(item).map(
              ({ rotulo, centavos }) => [rotulo, `− ${formatarCentavos(centavos)}`] as const,
            ),
            ['Líquido', formatarCentavos(item.liquidoCentavos), true],
          ]}
        />
        <Valores
          linhas={[
            ['Origem', ROTULOS_DA_ORIGEM[item.origem]],
            ['Empresa', central.nomes.empresa(item.empresaId)],
            ['Vencimento', diaBr(item.dataVencimento)],
            ['Reajuste', reajuste && `${quantidadeEmTexto(reajuste.percentualPct)}% ${reajuste.indice}`],
            [
              'Contrato',
              contratoId && (
                <LinkDeRota key={contratoId} to={`/app/contratos?contrato=${contratoId}`}>
                  {central.nomes.contrato(contratoId) ?? 'Abrir'}
                </LinkDeRota>
              ),
            ],
          ]}
        />
      </div>
      <Frases frases={item.alertas} marca="⚠" cor={corDoTexto.atencao} />
      <CadastroDaLinha {...props} />
      {faturaPrevistaId && (
        <Botao variante="secundario" className="w-fit" onClick={() => central.abrirFatura(faturaPrevistaId)}>
          Abrir a prevista
        </Botao>
      )}
    </div>
  )
}

/**
 * The selection props are taken out here so that the remaining ones can be spread unchanged into
 * the detail block.
 */
export function LinhaDoAFaturar({
  checked,
  aoMudar,
  ...props
}: PropsDoItem & { checked: boolean; aoMudar: (marcada: boolean) => void }) {
  const { item, central } = props
  // Many rows share the page, so the id that ties the checkbox to its hidden reason has to be
  // unique per row.
  const idDoMotivo = useId()
  const [aberta, setAberta] = useState(false)
  const cliente = central.nomes.cliente(item.clienteId) ?? 'Sem cliente'
  const impedida = porQueNaoSeEscolhe(item)
  const prazo = prazoDoCliente(item, central.hoje)
  // An item may become blocked after it was ticked. The row then shows it unticked and without the
  // highlight, whatever the parent still passes as checked.
  const escolhida = checked && !impedida
  return (
    <li className={juntarClasses('flex gap-1 px-1 py-2 pr-4', escolhida && 'bg-marca-50')}>
      <label className="flex size-10 shrink-0 items-center justify-center" title={impedida}>
        <input
          type="checkbox"
          className="size-4 accent-marca-600"
          aria-label={`Escolher ${cliente} para o lote`}
          aria-describedby={impedida && idDoMotivo}
          disabled={!!impedida}
          checked={escolhida}
          onChange={evento => aoMudar(evento.target.checked)}
        />
      </label>
      <span id={idDoMotivo} hidden>
        {impedida}
      </span>
      <div className="min-w-0 flex-1 py-1">
        <button
          type="button"
          aria-expanded={aberta}
          onClick={() => setAberta(!aberta)}
          className="block w-full text-left text-sm"
        >
          <span className="flex justify-between gap-4 font-medium text-slate-900">
            <span className="min-w-0 truncate">{cliente}</span>
            <span className="shrink-0 tabular-nums">{formatarCentavos(item.brutoCentavos)}</span>
          </span>
          <span className="block truncate text-slate-600">
            {mesBr(item.competencia)} · {item.descricao}
          </span>
          <span className="mt-0.5 flex flex-wrap gap-x-3 text-xs text-slate-600 tabular-nums">
            <span className="empty:hidden">{central.nomes.contrato(item.contratoId)}</span>
            {prazo && (
              <span title={prazo.explica} className={corDoTexto[prazo.tom]}>
                {[prazo.janela, prazo.texto].filter(Boolean).join(' · ')}
              </span>
            )}
            <span className={item.situacao === 'atrasado' ? corDoTexto.atencao : undefined}>
              prevista {diaBr(item.dataPrevista)}
            </span>
            {item.retidoCentavos > 0 && <span>líquido {formatarCentavos(item.liquidoCentavos)}</span>}
            {item.alertas.length > 0 && (
              <span className={corDoTexto.atencao}>{pluralizar(item.alertas.length, 'aviso', 'avisos')}</span>
            )}
          </span>
        </button>
        <Frases frases={item.motivos} marca="•" cor={corDoTexto.grave} />
        {aberta && <DetalheDaLinha {...props} />}
      </div>
    </li>
  )
}
