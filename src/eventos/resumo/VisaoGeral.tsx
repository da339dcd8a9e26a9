/*
 * Shows the money side of the events in a chosen period: indicators, cash need, margin by casa,
 * and what comes in and goes out. The nights, with cancelled ones left out, feed the totals and
 * the margins; diárias, remessas and faturas feed the razão and the cash movements. The same
 * figures supply the CSV export and the printed report, which also compares with the previous
 * period. Page content waits for the faturas to be read, and printing waits for the previous
 * period and the marca.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { ChevronDown, ChevronRight, FileDown, Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { diaEMes } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel } from '@/data/papel/abrir'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { periodoAnterior } from '../aovivo/periodo'
import { eventosFaturaveis, textoDoRecebidoEmParte, totaisDasFaturas } from '../faturas/fatura'
import type { SecaoDoFinanceiro } from '../financeiro/secoes'
import { normalizarPeriodoDosEventos, type PeriodoDosEventos, TODO_O_PERIODO } from '../noite/periodo'
import { type DadosDosEventos, useDadosDosEventos } from '../noite/useDadosDosEventos'
import { useMarcaDosEventos } from '../noite/useMarcaDosEventos'
import {
  agruparMovimentosDeCaixa,
  diariasQueContam,
  fraseDaNecessidadeDeCaixa,
  movimentosDoPeriodo,
  necessidadeDeCaixa,
} from './caixa'
import { type MargemDaCasa, margensPorCasa, pctDaReceita } from './margensPorCasa'
import { custoDaNoite, type NoiteDoPeriodo, papelDoPeriodo, totaisDoPeriodo } from './papelDoPeriodo'
import { csvDoRazao, razaoDoPeriodo } from './razao'

/**
 * Counts groups of movements, not single ones; the rest appear once the button below the list is
 * pressed.
 */
const MOVIMENTOS_A_VISTA = 12

/**
 * Pairs each event with its numbers once, so that the screen, the margins and the report work from
 * the same nights. Used for the previous period too, which keeps the comparison on equal terms.
 */
const noitesQueContam = ({ eventos, numerosDe }: DadosDosEventos): NoiteDoPeriodo[] =>
  eventos.filter(({ status }) => status !== 'Cancelado').map(evento => ({ evento, numeros: numerosDe(evento) }))

/**
 * Only a loss turns red; a result of exactly zero stays green. The percentage is taken over
 * receita by pctDaReceita.
 */
const Lucro = ({ lucro, receita }: { lucro: number; receita: number }) => (
  <span className={lucro < 0 ? 'text-red-700' : 'text-emerald-700'}>
    {formatarCentavos(lucro)} ({pctDaReceita(lucro, receita)}%)
  </span>
)

/**
 * One casa with its bar, opening into a table of its nights. The bar is relative to the casa with
 * the highest revenue: fat of 50,000 against maior of 200,000 fills 25%. The caller must pass
 * maior above zero, or the division would give no usable width.
 */
function LinhaDaCasa({ casa, maior }: { casa: MargemDaCasa; maior: number }) {
  // Each row keeps its own state, so several casas can be open at the same time.
  const [aberta, setAberta] = useState(false)
  const { nome, fat, custo, noites } = casa
  const Seta = aberta ? ChevronDown : ChevronRight
  return (
    <li className="py-2">
      <button
        type="button"
        aria-expanded={aberta}
        className="flex w-full flex-col gap-1 text-left"
        onClick={() => setAberta(!aberta)}
      >
        <span className="flex flex-wrap items-center justify-between gap-x-4">
          <span className="flex min-w-0 items-center gap-1 font-medium">
            <Seta aria-hidden size={16} className="shrink-0" />
            {nome} <span className="font-normal text-slate-600">· {noites.length} evento(s)</span>
          </span>
          <span className="tabular-nums">
            {formatarCentavos(fat)} → <Lucro lucro={fat - custo} receita={fat} />
          </span>
        </span>
        <span aria-hidden className="block h-1.5 rounded-full bg-slate-100">
          <span
            className="block h-full rounded-full bg-marca-500"
            style={{ width: `${Math.round((fat / maior) * 100)}%` }}
          />
        </span>
      </button>
      {aberta && (
        <div className="mt-2 overflow-x-auto">
          <table className="w-full min-w-lg text-sm tabular-nums">
            <thead className="text-left text-xs text-slate-600">
              <tr>
                {['Noite', 'Equipe', 'Faturado', 'Custo', 'Lucro', 'Situação'].map(coluna => (
                  <th key={coluna} className="px-2 py-1 font-medium">
                    {coluna}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {noites.map(({ evento, numeros }) => (
                <tr key={evento.id} className="border-t border-slate-100">
                  <td className="px-2 py-1">
                    {diaEMes(evento.data)}
                    {evento.nome && ` · ${evento.nome}`}
                  </td>
                  <td className="px-2 py-1">{numeros.ps.length}</td>
                  <td className="px-2 py-1">{formatarCentavos(numeros.receita)}</td>
                  <td className="px-2 py-1">{formatarCentavos(custoDaNoite(numeros))}</td>
                  <td className="px-2 py-1">
                    <Lucro lucro={numeros.margem} receita={numeros.receita} />
                  </td>
                  <td className="px-2 py-1">{evento.assinaturaLocal ? 'assinado' : 'sem aceite'}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
    </li>
  )
}

interface Props {
  dados: DadosDosEventos
  periodo: PeriodoDosEventos
  /**
   * Takes the person to another section of the Financeiro; the indicators for diárias and faturas
   * call it when clicked.
   */
  irPara: (secao: SecaoDoFinanceiro) => void
}

/**
 * All hooks stand above the early return for an empty period, because React needs them to run in
 * the same order on every render. A new hook belongs up there as well.
 */
export function VisaoGeral({ dados, periodo: escolhido, irPara }: Props) {
  // Every date used below comes from the normalised period, including the one that leads to the
  // previous period.
  const periodo = normalizarPeriodoDosEventos(escolhido)
  const hoje = useHoje()
  const [todos, setTodos] = useState(false)
  const notify = useToast()
  const { marca, carregando: lendoAMarca } = useMarcaDosEventos()
  // The rest of the result is the state of this reading, kept under its own name to drive the
  // waiting screen further down.
  const { data: faturas, ...dasFaturas } = useCollection('eventos_faturas')
  const { eventos, presencas, presencasIdx } = dados
  const antes = periodoAnterior(periodo)
  // Read on every render of the page and not only on printing, since a hook cannot be called
  // inside the click handler. Printing then waits for it if needed.
  const dadosDeAntes = useDadosDosEventos(antes)
  const noites = useMemo(() => noitesQueContam(dados), [dados])
  const casas = useMemo(() => margensPorCasa(noites), [noites])
  // Indexed by id because both the razão and the movements look up remessas from the diárias.
  const remessas = useMemo(() => mapaPorId(dados.remessas), [dados.remessas])
  // Starts from diariasQueContam, so the razão does not simply add up every presença received.
  const razao = useMemo(
    () => razaoDoPeriodo(diariasQueContam(eventos, presencas), remessas),
    [eventos, presencas, remessas],
  )
  // hoje is a dependency because the movements are worked out against the current day, and a new
  // day must recalculate them.
  const movimentos = useMemo(
    () => movimentosDoPeriodo(eventos, presencas, faturas, remessas, hoje),
    [eventos, presencas, faturas, remessas, hoje],
  )
  const { receita, margem, pessoas } = totaisDoPeriodo(noites)
  // Derived from all the movements, so opening or shortening the list on the screen does not alter
  // the amount in the notice.
  const necessidade = necessidadeDeCaixa(movimentos)
  const grupos = agruparMovimentosDeCaixa(movimentos)
  // Shortens the grouped list for display alone. With 20 groups, 12 are shown and the button
  // announces 8 more.
  const aVista = todos ? grupos : grupos.slice(0, MOVIMENTOS_A_VISTA)
  const faturaveis = useMemo(() => {
    const clientes = new Set(eventos.map(({ clienteId }) => clienteId ?? ''))
    return [...clientes].flatMap(id => eventosFaturaveis(eventos, presencasIdx, faturas, id, TODO_O_PERIODO))
  }, [eventos, presencasIdx, faturas])
  // Relies on both lists: faturas for what was already issued, faturaveis for what was not. hoje
  // decides what is overdue.
  const { naoFaturado, emAberto, vencido } = totaisDasFaturas(faturas, faturaveis, hoje)
  // ISO dates sort correctly as text, so the first and last entries are the ends of the range.
  const dias = noites.map(({ evento }) => evento.data).sort()
  // The chosen limits win; an open end takes the first or last night, and without nights it falls
  // back to today. With no period and nights on 2026-11-02 and 2026-11-05, the range is those two
  // days. It names the CSV file and heads the report.
  const [de = hoje, ate = hoje] = [periodo.de || dias[0], periodo.ate || dias.at(-1)]

  // Exports the razão already on the screen, without reading anything again, so the file agrees
  // with the amounts shown.
  function exportar() {
    baixarArquivoDeTexto(csvDoRazao(razao, eventos), `razao-eventos-${de}_a_${ate}.csv`, 'text/csv;charset=utf-8;')
    notify('Razão do período exportado.')
  }
  const { gravar, gravando } = useGravacao()
  // The work inside runs only after the previous period and the marca have been read; printing
  // earlier could compare with incomplete numbers or lack the marca.
  const imprimir = useDepoisDeLer(estadoDasLeituras(dadosDeAntes.leitura, { carregando: lendoAMarca }), () => {
    // A comparison needs both ends of the previous period. If one is missing, as when the chosen
    // period is open, the report receives null and goes without it.
    const anterior = antes.de && antes.ate && { ...totaisDoPeriodo(noitesQueContam(dadosDeAntes)), ...antes }
    const papel = papelDoPeriodo({
      marca,
      de,
      ate,
      noites,
      razao,
      faturas,
      anterior: anterior || null,
    })
    // What abrirPapel returns is handed to recusarSe, so a message from it becomes a refusal that
    // gravar can report.
    recusarSe(abrirPapel(papel, 'o relatório'))
    return null
  })

  // The loading test matters: while data is still arriving both lists may be empty, and the notice
  // would flash by mistake. A period without nights but with movements, such as a fatura being
  // received, still shows the page.
  if (!noites.length && !movimentos.length && !dados.carregando)
    return <Vazio titulo="Nenhum evento neste período. Aumente o período acima para ver mais." />
  // Diárias already in a remessa still count as payable, because the money has not been confirmed
  // as out. Retained ones stay outside the sum and appear in the line below it: 300 pending, 200
  // in remessa and 50 retained show 500 to pay.
  const aPagar = razao.pendente + razao.emRemessa
  // Only the faturas hold back the content here; the other readings do not take part in this wait.
  return (
    <AguardarLeitura leitura={estadoDasLeituras(dasFaturas)} oQue="as faturas">
      <div className="flex flex-col gap-4">
        <Indicadores
          itens={[
            { rotulo: 'Receita do período', valor: formatarCentavos(receita), apoio: `${pessoas} diárias` },
            {
              rotulo: 'Margem',
              valor: formatarCentavos(margem),
              apoio: `${pctDaReceita(margem, receita)}% da receita`,
              tom: margem < 0 ? 'grave' : 'ok',
            },
            {
              rotulo: 'Diárias a pagar',
              valor: formatarCentavos(aPagar),
              apoio: razao.retido ? `${formatarCentavos(razao.retido)} retidas, sem saída` : 'nenhuma retida',
              aoClicar: () => irPara('diarias'),
            },
            {
              rotulo: 'Por faturar',
              valor: formatarCentavos(naoFaturado),
              apoio: 'ver as faturas',
              tom: naoFaturado ? 'atencao' : 'neutro',
              aoClicar: () => irPara('faturas'),
            },
            {
              rotulo: 'A receber das casas',
              valor: formatarCentavos(emAberto),
              apoio: [
                vencido ? `${formatarCentavos(vencido)} vencido` : 'nada vencido',
                textoDoRecebidoEmParte(faturas, hoje, 'emitida', 'vencida'),
              ]
                .filter(Boolean)
                .join(' · '),
              tom: vencido ? 'grave' : 'neutro',
              // Leads to the same section as the amount still to be billed, since open and overdue
              // faturas are dealt with there too.
              aoClicar: () => irPara('faturas'),
            },
          ]}
        />
        <Aviso gravidade={necessidade.valorCentavos > 0 ? 'atencao' : 'info'}>
          {fraseDaNecessidadeDeCaixa(necessidade.valorCentavos, necessidade.dia)}
        </Aviso>
        <div className="flex flex-wrap gap-2">
          <Botao
            variante="secundario"
            icone={<Printer aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => gravar(imprimir, 'imprimir o período')}
          >
            Imprimir o período
          </Botao>
          <Botao variante="secundario" icone={<FileDown aria-hidden size={16} />} onClick={exportar}>
            Exportar o razão
          </Botao>
        </div>
        <div className="grid gap-4 xl:grid-cols-2">
          <section className="cartao p-4">
            <h2 className="font-semibold">Margem por casa</h2>
            <ul className="divide-y divide-slate-100 text-sm">
              {casas.map(casa => (
                <LinhaDaCasa key={casa.localId} casa={casa} maior={Math.max(1, ...casas.map(({ fat }) => fat))} />
              ))}
            </ul>
          </section>
          <section className="cartao p-4">
            <h2 className="font-semibold">O que entra e o que sai</h2>
            <ul className="divide-y divide-slate-100 text-sm">
              {aVista.map(({ chave, descricao, entrada, valorCentavos, situacao, nota }) => (
                <li key={chave} className="flex justify-between gap-4 py-2">
                  <span className="min-w-0">
                    {descricao}
                    <span className="block text-xs text-slate-600">
                      {[situacao.replace('_', ' '), nota].filter(Boolean).join(' · ')}
                    </span>
                  </span>
                  <span
                    className={juntarClasses(
                      'whitespace-nowrap tabular-nums',
                      entrada ? 'text-emerald-700' : 'text-red-700',
                    )}
                  >
                    {entrada ? '+' : '−'} {formatarCentavos(valorCentavos)}
                  </span>
                </li>
              ))}
            </ul>
            {grupos.length > aVista.length && (
              <Botao variante="escritorio" onClick={() => setTodos(true)}>
                … e mais {grupos.length - aVista.length}.
              </Botao>
            )}
          </section>
        </div>
      </div>
    </AguardarLeitura>
  )
}
