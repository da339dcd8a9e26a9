/*
 * Shows a person's frequência month by month inside the ficha, and opens a day for correction.
 * FrequenciaDaFicha lets only a saved person through to MesDaPessoa, which holds the chosen month
 * and the chosen day. The month drives useFrequenciaDaFicha, whose result feeds the summary, the
 * calendar and the day window. Clicking a day sets it, and closing the window sets it back to
 * null.
 */
import { CalendarClock, ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { BotaoFolhaDePontoManual } from '../folhaManual/BotaoFolhaDePontoManual'
import { corrigeOPonto } from '../frequencia/acessoDaFrequencia'
import { CalendarioDaFrequencia } from '../frequencia/FrequenciaWidgets'
import { DiaDaFrequencia } from './DiaDaFrequencia'
import { notasDaEscala } from './notasDaEscala'
import { ResumoDoMes } from './ResumoDoMes'
import { useFrequenciaDaFicha } from './useFrequenciaDaFicha'

/**
 * A date-only string such as '2026-03-01' is parsed as midnight UTC. Formatting in UTC keeps it in
 * March; in a zone behind UTC it would fall on the last day of February.
 */
const NOME_DO_MES = new Intl.DateTimeFormat('pt-BR', { month: 'long', timeZone: 'UTC' })
/**
 * Turns '2026-03' into 'março / 2026'; the capital letter comes from the CSS class where it is
 * shown.
 */
const tituloDoMes = (mes: Mes): string => `${NOME_DO_MES.format(new Date(`${mes}-01`))} / ${mes.slice(0, 4)}`

function MesDaPessoa({ pessoa, ficha }: { pessoa: Funcionario; ficha: FichaAberta }) {
  const { ator } = useAuth()
  // Starts at the current month, cutting '2026-03-10' down to '2026-03'. The function form
  // computes it on the first render only.
  const [mes, setMes] = useState(() => diaDeHoje().slice(0, 7))
  const [dia, setDia] = useState<Dia | null>(null)
  const { hoje, frequencia, banco, batidas, ajustes, erro } = useFrequenciaDaFicha(pessoa, ficha, mes)
  // The day is looked up in the current apuração instead of being stored whole, so an open window
  // gets new figures when the data changes. With no day chosen, or one that is not in the loaded
  // month, this is undefined and no window is drawn.
  const apurado = frequencia?.freq.dias.find(({ data }) => data === dia)
  // The arrows hand mesAnterior and proximaCompetencia to setMes as updaters: React calls them
  // with the latest month, so quick repeated clicks each move one step.
  const setas = (
    <>
      <BotaoFolhaDePontoManual compacto funcionarioId={pessoa.id} />
      <BotaoIcone title="Mês anterior" onClick={() => setMes(mesAnterior)}>
        <ChevronLeft aria-hidden size={18} />
      </BotaoIcone>
      <BotaoIcone title="Próximo mês" onClick={() => setMes(proximaCompetencia)}>
        <ChevronRight aria-hidden size={18} />
      </BotaoIcone>
    </>
  )
  return (
    <SecaoDaPagina>
      <CartaoTitulo acoes={setas}>
        <span role="status" className="capitalize">
          {tituloDoMes(mes)}
        </span>
      </CartaoTitulo>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o ponto')} />
      ) : !frequencia ? (
        <Esqueleto linhas={7} altura="h-16" />
      ) : (
        <div className="flex flex-col gap-3">
          <ResumoDoMes
            apuracao={frequencia.freq}
            banco={banco}
            notas={notasDaEscala(frequencia, mes)}
            aoCorrigir={ator && corrigeOPonto(ator) ? setDia : undefined}
          />
          <CalendarioDaFrequencia apuracao={frequencia.freq} hoje={hoje} aoClicar={setDia} />
          <div className="text-xs text-slate-600">
            <p>
              Clique em um dia para lançar/ajustar manualmente (falta, atestado, abono...). Lançamento manual tem
              prioridade sobre o automático.
            </p>
            <p>
              <b>Banco do Mês</b> = saldo só deste mês. <b>Banco Total</b> = acumulado desde a admissão (todos os meses
              somados). O que a folha fechada de um mês já pagou ou descontou não fica nele.
            </p>
          </div>
          {!frequencia.escalaInfo.horaEntrada && (
            <Aviso>Defina o "Horário de entrada" na aba Contrato para o sistema marcar atrasos (amarelo).</Aviso>
          )}
          {apurado && (
            <DiaDaFrequencia
              key={apurado.data}
              emCorrecao={{ pessoa, dia: apurado.data, batidas, escala: frequencia.escalaInfo }}
              apurado={apurado}
              frequencia={frequencia}
              ajuste={ajustes.find(({ data }) => data === dia)}
              aoFechar={() => setDia(null)}
            />
          )}
        </div>
      )}
    </SecaoDaPagina>
  )
}

/**
 * The check sits outside MesDaPessoa so that its hooks run only with a saved person, whose id they
 * can rely on.
 */
export const FrequenciaDaFicha = ({ ficha }: PropsDaAba) =>
  ficha.guardada ? (
    <MesDaPessoa pessoa={ficha.guardada} ficha={ficha} />
  ) : (
    <SecaoDaPagina>
      <Vazio
        icone={<CalendarClock aria-hidden />}
        titulo="Ainda não há frequência"
        dica="Salve o colaborador primeiro: os dias aparecem aqui a partir da admissão."
      />
    </SecaoDaPagina>
  )
