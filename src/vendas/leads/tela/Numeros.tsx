/*
 * Shows the sales figures: headline indicators, then blocks for the agenda, competitors' contracts
 * near their end, forecast, funnel, results by group and reasons for loss. The sums come from the
 * functions in `../numeros`, called with the leads during render; what is done here is choosing,
 * formatting and laying out. Each block receives either its content or a falsy value, and in the
 * second case shows its own empty message. The only state is local: which help texts are open and
 * which field groups the results.
 */
import { CircleQuestionMark } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { competenciaPorExtenso, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos, formatarCentavosCurto } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { estilosDaTabela } from '@/data/ui/listas/tabela'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import {
  type ConfigComercial,
  funilDeConversao,
  previsaoDeFechamento,
  resultadoPorGrupo,
  resumoDoFunil,
} from '../numeros'
import { Agenda } from './Agenda'

/**
 * `ajuda` stays hidden behind a button until asked for, while `subtitulo` is always in view.
 */
interface PropsDoBloco {
  titulo: string
  ajuda?: string
  subtitulo?: string
  acoes?: ReactNode
  /** Aparece quando não há conteúdo. */
  vazio: string
  /**
   * Tested as a value before it is rendered, so the `false` left by a `length > 0 &&` brings up
   * `vazio`. An element counts as content, so the caller has to decide on emptiness before passing
   * one.
   */
  children?: ReactNode
}

/**
 * The frame shared by all the blocks. The help button exists only when there is help to give, and
 * it is left out of print; a help text already open is still printed.
 */
function Bloco({ titulo, ajuda, subtitulo, acoes, vazio, children }: PropsDoBloco) {
  const [comAjuda, setComAjuda] = useState(false)
  // Links the section to its heading for screen readers. It is generated because several blocks
  // are on the page at once and a fixed id would repeat.
  const id = useId()
  return (
    <section aria-labelledby={id} className="cartao min-w-0 break-inside-avoid">
      <div className="mb-3 flex min-h-8 flex-wrap items-center justify-between gap-x-3 gap-y-1">
        <div className="min-w-0">
          <div className="flex items-center gap-1">
            <h3 id={id} className="text-sm font-semibold text-slate-900">
              {titulo}
            </h3>
            {ajuda && (
              <BotaoIcone
                title="Ajuda"
                aria-label={`Ajuda: ${titulo}`}
                aria-expanded={comAjuda}
                onClick={() => setComAjuda(!comAjuda)}
                className="-my-2 print:hidden"
              >
                <CircleQuestionMark aria-hidden size={15} />
              </BotaoIcone>
            )}
          </div>
          {subtitulo && <p className="text-xs text-slate-600">{subtitulo}</p>}
        </div>
        {acoes}
      </div>
      {comAjuda && <p className="mb-3 rounded-md bg-slate-100 px-2.5 py-2 text-xs text-slate-700">{ajuda}</p>}
      {children || <p className="text-sm text-slate-600">{vazio}</p>}
    </section>
  )
}

/**
 * Compares with null and not by truthiness, so a real 0 is shown as a percentage and only a
 * missing rate becomes a dash.
 */
const emPercentual = (pct: number | null) => (pct === null ? '—' : percentualEmTexto(pct))

/**
 * Each month's bar is as long as its weighted value, and the line under it tells the full amount
 * if every lead closed. The closing sentence gives the same pair for all months, and mentions
 * leads with no expected date only when their value is above zero.
 */
function Previsao({ leads, cfg }: { leads: readonly Oportunidade[]; cfg: ConfigComercial | null }) {
  // The inner `totalCentavos` and `ponderadoCentavos` of each month are renamed in the map below,
  // so that they do not hide these overall sums.
  const { porMes, totalCentavos, ponderadoCentavos, semDataCentavos } = previsaoDeFechamento(leads, cfg)
  if (!totalCentavos) return null
  return (
    <div className="flex flex-col gap-3">
      <ListaDeBarras
        linhas={porMes.map(({ mes, quantidade, totalCentavos: total, ponderadoCentavos: ponderado }) => ({
          rotulo: competenciaPorExtenso(mes),
          valor: ponderado,
          texto: formatarCentavos(ponderado),
          apoio: `${quantidadeComNome(quantidade, 'lead', 'leads')}, ${formatarCentavos(total)} se todos fecharem`,
        }))}
      />
      <p className="text-sm text-slate-700 tabular-nums">
        Ao todo, {formatarCentavos(ponderadoCentavos)} prováveis de {formatarCentavos(totalCentavos)} em aberto.
        {semDataCentavos > 0 && ` ${formatarCentavos(semDataCentavos)} não têm previsão de data.`}
      </p>
    </div>
  )
}

/**
 * `as const` keeps each `valor` as a literal, and the type of the grouping state is taken from
 * them. A new entry here therefore widens that type, and `resultadoPorGrupo` must accept the new
 * field as well.
 */
const GRUPOS = [
  { valor: 'origem', rotulo: 'Origem' },
  { valor: 'segmento', rotulo: 'Segmento' },
  { valor: 'responsavel', rotulo: 'Responsável' },
] as const

/**
 * The number cells and their headings share these classes, so the figures stay lined up with the
 * titles above them.
 */
const NUMERO = juntarClasses(estilosDaTabela.td, estilosDaTabela.numero, 'py-1.5')
const TITULO = juntarClasses(estilosDaTabela.th, 'text-right')

/**
 * The table of results by origin, segment or person in charge. Changing the choice only regroups
 * the leads already received; nothing is loaded again. A group whose gain is zero shows a dash,
 * while its counts of open and won leads still show 0.
 */
function PorGrupo({ leads }: { leads: readonly Oportunidade[] }) {
  // One value does two jobs: it is the lead field to group by and the key that finds the first
  // column's heading.
  const [campo, setCampo] = useState<(typeof GRUPOS)[number]['valor']>('origem')
  // The `!` holds because the type of `campo` comes from this same list, so there is always a
  // match.
  const { rotulo } = GRUPOS.find(({ valor }) => valor === campo)!
  return (
    <Bloco
      titulo="De onde vêm as vendas"
      ajuda="A conversão conta só os leads fechados: ganhos divididos por ganhos mais perdidos."
      acoes={<Segmentos rotulo="Agrupar por" valor={campo} opcoes={GRUPOS} aoMudar={setCampo} />}
      vazio="Nenhum lead ainda."
    >
      {leads.length > 0 && (
        <div className={estilosDaTabela.caixa}>
          <table className={estilosDaTabela.tabela}>
            <thead>
              <tr>
                <th scope="col" className={estilosDaTabela.th}>
                  {rotulo}
                </th>
                {['Abertos', 'Ganhos', 'Conversão', 'Ganho/mês'].map(titulo => (
                  <th key={titulo} scope="col" className={TITULO}>
                    {titulo}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {resultadoPorGrupo(leads, campo).map(({ grupo, abertas, ganhas, conversaoPct, ganhoCentavos }) => (
                <tr key={grupo} className={estilosDaTabela.linha}>
                  <th scope="row" className={juntarClasses(estilosDaTabela.td, 'py-1.5 font-normal')}>
                    {grupo}
                  </th>
                  <td className={NUMERO}>{abertas}</td>
                  <td className={NUMERO}>{ganhas}</td>
                  <td className={NUMERO}>{emPercentual(conversaoPct)}</td>
                  <td className={NUMERO}>{ganhoCentavos ? formatarCentavosCurto(ganhoCentavos) : '—'}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
    </Bloco>
  )
}

interface Props {
  leads: readonly Oportunidade[]
  /**
   * May be null; it is handed as it is to `previsaoDeFechamento`, which has to cope with that.
   */
  cfg: ConfigComercial | null
  hoje: Dia
  /**
   * Serves both the agenda and the list of competitors' contracts, so the two open a lead in the
   * same way.
   */
  aoAbrir: (id: string) => void
  /** Só de quem pode mudar a chance de cada etapa. */
  ajustarChances?: ReactNode
}

/**
 * Takes the leads and the day from outside, so the indicators and the blocks all describe the same
 * set at the same date. The chance settings reach only the forecast.
 */
export function Numeros({ leads, cfg, hoje, aoAbrir, ajustarChances }: Props) {
  // Kept whole as well as unpacked, because the lower blocks still read the contracts near their
  // end and the reasons for loss from it.
  const resumo = resumoDoFunil(leads, hoje)
  // The average sale and the days to win are null when there is nothing to average, so they are
  // compared with null further down: a cycle of 0 days is a real result and must not turn into a
  // dash.
  const { abertas, ganhas, perdidas, conversaoPct, ticketMedioCentavos, cicloMedioDias, porEtapa } = resumo
  // Adds up the value of every stage, in cents: stages of 100000 and 50000 give 150000. The sum
  // feeds the first indicator and also decides whether the forecast is drawn; at zero, the block
  // says no open lead has an estimated value.
  const emAberto = porEtapa.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // Stages no lead has reached would only be empty bars. If none is left, the block falls back to
  // its message. "Ganhou" gets no "avançaram" line further down, since no stage comes after a
  // sale.
  const funil = funilDeConversao(leads).filter(({ chegaram }) => chegaram > 0)
  // With no open lead this is `false`, not an element, which lets the agenda block show its empty
  // message.
  const agenda = abertas > 0 && <Agenda leads={leads} hoje={hoje} aoAbrir={aoAbrir} />
  // Two columns on wide screens and one on narrow ones. The `min-w-0` on the columns lets them
  // shrink below their content, without which a long name would stretch the grid instead of being
  // cut short.
  return (
    <div className="flex flex-col gap-4">
      <Indicadores
        itens={[
          { rotulo: 'Em aberto', valor: abertas, apoio: emAberto > 0 && `${formatarCentavosCurto(emAberto)}/mês` },
          { rotulo: 'Conversão', valor: emPercentual(conversaoPct), apoio: `${ganhas} ganhos, ${perdidas} perdidos` },
          {
            rotulo: 'Venda média',
            valor: ticketMedioCentavos === null ? '—' : formatarCentavosCurto(ticketMedioCentavos),
            apoio: 'por mês, entre os ganhos',
          },
          {
            rotulo: 'Tempo até ganhar',
            valor: cicloMedioDias === null ? '—' : pluralizar(cicloMedioDias, 'dia', 'dias'),
            apoio: 'do primeiro contato ao sim',
          },
        ]}
      />
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <div className="flex min-w-0 flex-col gap-4">
          <Bloco titulo="Agenda" vazio="Nenhuma ação marcada para os próximos dias.">
            {agenda}
          </Bloco>
          <Bloco
            titulo="Concorrentes vencendo"
            subtitulo="Contratos que acabam em até 90 dias, ou já acabaram."
            vazio="Nenhum contrato de concorrente perto do fim."
          >
            {resumo.vencendoEm90Dias.length > 0 && (
              <ul className="divide-y divide-slate-100">
                {resumo.vencendoEm90Dias.map(({ id, nome, fornecedorAtual, vencimentoContratoAtual }) => (
                  <li key={id} className="flex items-baseline justify-between gap-3 py-1.5 text-sm">
                    <button
                      type="button"
                      onClick={() => aoAbrir(id)}
                      className="min-w-0 truncate text-left font-medium text-marca-700 hover:underline max-sm:py-1.5"
                    >
                      {nome}
                    </button>
                    <span className="shrink-0 text-xs text-slate-600 tabular-nums">
                      {[fornecedorAtual, diaBr(vencimentoContratoAtual)].filter(Boolean).join(' · ')}
                    </span>
                  </li>
                ))}
              </ul>
            )}
          </Bloco>
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          <Bloco
            titulo="Previsão de fechamento"
            ajuda="Cada valor conta pela chance de fechar: a do próprio lead ou, sem ela, a da etapa em que está."
            acoes={ajustarChances}
            vazio="Nenhum lead em aberto tem valor estimado."
          >
            {emAberto > 0 && <Previsao leads={leads} cfg={cfg} />}
          </Bloco>
          <Bloco
            titulo="Caminho até a venda"
            ajuda="De todos os leads que chegaram a cada etapa, quantos foram além dela."
            vazio="Nenhum lead ainda."
          >
            {funil.length > 0 && (
              <ListaDeBarras
                linhas={funil.map(({ etapa, chegaram, pct }) => ({
                  rotulo: etapa,
                  valor: chegaram,
                  texto: quantidadeComNome(chegaram, 'lead', 'leads'),
                  apoio: etapa !== 'Ganhou' && pct !== null && `${emPercentual(pct)} avançaram`,
                }))}
              />
            )}
          </Bloco>
          <PorGrupo leads={leads} />
          <Bloco titulo="Por que perdemos" vazio="Nenhum lead perdido.">
            {resumo.motivosPerda.length > 0 && (
              <ListaDeBarras
                linhas={resumo.motivosPerda.map(({ motivo, quantidade }) => ({
                  rotulo: motivo,
                  valor: quantidade,
                  texto: String(quantidade),
                }))}
              />
            )}
          </Bloco>
        </div>
      </div>
    </div>
  )
}
