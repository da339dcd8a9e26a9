/*
 * Launches holidays for several people from a single start date. Each render turns the people,
 * their records, absences and calendars into a plan that says who can be launched and why others
 * can't. Confirming freezes that plan, asks about closed months, writes the holidays side by side
 * and tells the parent who got theirs.
 */
import { useState } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import { diaBr } from '@/data/calendario/textos'
import { addItem } from '@/data/gravacao/itens'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { confirmarSeMesFechado } from '@/escalas/mesFechado/confirmarSeMesFechado'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { Ferias } from '../../tipos'
import { inicioSugeridoDasFerias, montarFerias } from '../lancamento'
import { type ItemDoLoteDeFerias, MAXIMO_DO_LOTE_DE_FERIAS, planoDeFeriasEmLote } from '../planoDeFeriasEmLote'
import { useOQueContaNasFerias } from '../useOQueContaNasFerias'

/**
 * Asks one question for the whole batch, covering only holidays that the check marked as
 * retroactive.
 */
function podeMexerNoPassado(itens: readonly ItemDoLoteDeFerias[]): Promise<boolean> {
  const retroativos = itens.filter(({ conferencia }) => conferencia.retroativo)
  // Both ends go in because a holiday may cross months: 20 days from 2026-03-20 end on 2026-04-08,
  // so March and April both count.
  const dias = retroativos.flatMap(({ pedido, conferencia }) => [pedido.inicio, conferencia.fimISO])
  return confirmarSeMesFechado(
    dias,
    retroativos.map(({ ficha }) => ficha),
    pedirConfirmacao,
  )
}

/**
 * Call it only with items whose podeLancar is true: the assertion relies on those having an
 * aquisitivo.
 */
const lancar = ({ ficha, pedido, aquisitivo, conferencia }: ItemDoLoteDeFerias) =>
  addItem('ferias', montarFerias({ funcionario: ficha, pedido, aquisitivo: aquisitivo!, conferencia }))

interface Props {
  fichas: readonly Funcionario[]
  registrosDe: (funcionarioId: string) => readonly Ferias[]
  hoje: Dia
  feriadosDe: (pessoa: Funcionario) => Calendario
  aoLancar: (funcionarioIds: string[]) => void
  aoFechar: () => void
}

export function JanelaDoLoteDeFerias({ fichas, registrosDe, hoje, feriadosDe, aoLancar, aoFechar }: Props) {
  const notify = useToast()
  // The server function that counts absences refuses a list longer than this same maximum.
  const daVez = fichas.slice(0, MAXIMO_DO_LOTE_DE_FERIAS)
  const faltas = useOQueContaNasFerias(daVez.map(({ id }) => id))
  // Suggested once, on opening, from the calendars of everyone in this batch; later renders don't
  // overwrite the date the user picked.
  const [inicio, setInicio] = useState(() => inicioSugeridoDasFerias(hoje, daVez.map(feriadosDe)))
  /** O plano de quando se mandou gravar: as férias que esperam a rede já aparecem entre as de cada pessoa. */
  const [enviado, setEnviado] = useState<ItemDoLoteDeFerias[]>()
  const pessoas = daVez.map(ficha => ({
    ficha,
    registros: registrosDe(ficha.id),
    datasDeFalta: faltas.de(ficha.id),
    afastada: faltas.afastada(ficha.id),
    feriados: feriadosDe(ficha),
  }))
  // Until the absences are known the plan stays empty, because they affect the days each person is
  // entitled to. An empty plan also keeps the launch button disabled.
  const contadas = !faltas.carregando && !faltas.erro
  // The frozen plan wins over a fresh one: recalculated during the writes, it would see the new
  // holidays among the records and could reject the very people being launched.
  const plano = enviado ?? (contadas ? planoDeFeriasEmLote({ pessoas, inicio, hoje }) : [])
  const prontos = plano.filter(({ podeLancar }) => podeLancar)

  // Works on the plan and the ready list of the render in which the button was clicked.
  async function lancarTodos() {
    // Must come before the first wait, so the list is frozen and the button shows progress while
    // the question is open.
    setEnviado(plano)
    try {
      // A refusal writes nothing and leaves the window open; the finally block still releases the
      // plan.
      if (!(await podeMexerNoPassado(prontos))) return
      // One failed write doesn't discard the others. Answers keep the order of prontos, which lets
      // the next line pair them by index.
      const respostas = await Promise.allSettled(prontos.map(lancar))
      const feitos = prontos.filter((_, i) => respostas[i]?.status === 'fulfilled')
      const falha = respostas.find(resposta => resposta.status === 'rejected')
      // The total includes those who were left out: with 12 in the plan, 10 ready and 9 written,
      // it says 9 of 12. Only the first failure's reason is shown.
      const resumo = `Férias lançadas para ${feitos.length} de ${pluralizar(plano.length, 'pessoa', 'pessoas')}.`
      if (falha) notify(`${resumo} Não consegui lançar as outras: ${motivoDoErro(falha.reason)}.`, 'error')
      else
        notify(
          `${resumo} A partir de agora, esses dias saem da escala, não contam como falta no ponto e não entram na compra de VT/VR.`,
        )
      // Runs after partial failures too, so the parent unmarks just those written.
      aoLancar(feitos.map(({ funcionarioId }) => funcionarioId))
    } catch (erro) {
      // Rejected writes don't arrive here, since allSettled absorbs them; a failure in the
      // closed-month question does, and leaves the window open.
      notify(`Não consegui lançar as férias: ${motivoDoErro(erro)}.`, 'error')
    } finally {
      setEnviado(undefined)
    }
  }

  // People who can't be launched stay in the list with the first of their errors, so the user sees
  // who is left out before confirming.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Programar férias em lote"
      principal={{
        rotulo: `Lançar para ${pluralizar(prontos.length, 'pessoa', 'pessoas')}`,
        fazendo: 'Lançando…',
        gravando: !!enviado,
        disabled: !prontos.length,
        aoClicar: lancarTodos,
      }}
    >
      <div className="flex flex-col gap-4 text-sm">
        <CampoForm label="Início das férias" hint="Cada pessoa tira o saldo que tem, sem abono e sem adiantar o 13º.">
          <CampoData value={inicio} aoMudar={setInicio} className="max-w-44" />
        </CampoForm>
        {fichas.length > daVez.length && (
          <Aviso>
            O lote vai de {MAXIMO_DO_LOTE_DE_FERIAS} em {MAXIMO_DO_LOTE_DE_FERIAS} pessoas: as outras continuam marcadas
            para o próximo.
          </Aviso>
        )}
        {faltas.erro && <ErroComTentar mensagem={faltas.erro} />}
        {faltas.carregando && (
          <p className="text-slate-600">
            {faltas.semRede
              ? 'Sem internet não dá para contar as faltas.'
              : 'Lendo as faltas para contar os dias de direito…'}
          </p>
        )}
        <ul className="divide-y divide-slate-100">
          {plano.map(({ funcionarioId, nome, pedido, conferencia, podeLancar }) => (
            <li key={funcionarioId} className="py-2">
              <p className="font-medium text-slate-900">{nome}</p>
              {podeLancar ? (
                <p className="text-slate-600 tabular-nums">
                  {pluralizar(pedido.dias, 'dia', 'dias')}, até {diaBr(conferencia.fimISO)} · pagar até{' '}
                  {diaBr(conferencia.pagarAteISO)}
                  {conferencia.diasEmDobro > 0 && (
                    <span className="text-amber-800">
                      {' '}
                      · {pluralizar(conferencia.diasEmDobro, 'dia pago', 'dias pagos')} em dobro
                    </span>
                  )}
                </p>
              ) : (
                <p className="text-red-700">Fica fora: {conferencia.erros[0]}</p>
              )}
            </li>
          ))}
        </ul>
      </div>
    </Janela>
  )
}
