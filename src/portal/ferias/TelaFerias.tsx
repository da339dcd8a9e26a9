/*
 * Draws the holiday screen: the next holiday with its steps, the balance, and one row for each
 * accrual period. TelaFerias asks for the 'ferias' part and hands the answer to Ferias, which
 * decides what sections appear. The balances and situations come ready from feriasDaPessoa; here
 * they only become words, colours and steps. Today's date and navigation come from the portal
 * context, so the wording follows the portal's own day.
 */
import { diasEntre, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EstadoDaParte, VazioDoPortal } from '../moldura/blocos/estados'
import { Entenda, type PassoDoPortal, Passos } from '../moldura/blocos/explicacoes'
import {
  AvisoDoPortal,
  BotaoDoPortal,
  CartaoDoPortal,
  SecaoDoPortal,
  SeloDoPortal,
  type TomDoPortal,
} from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { diaComMes, diaPorExtenso, diasSeguidosEmPalavras, quantosDias } from '../moldura/datasEmPalavras'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import type { FeriasMarcadas, FeriasNoPortal, PeriodoNoPortal } from './feriasDaPessoa'

/**
 * The Record covers each situacao of PeriodoNoPortal, so adding one there fails the type check
 * until it has a word and a tone here.
 */
const SITUACOES: Readonly<Record<PeriodoNoPortal['situacao'], { palavra: string; tom: TomDoPortal }>> = {
  correndo: { palavra: 'Ainda contando', tom: 'neutro' },
  disponivel: { palavra: 'Você já pode tirar', tom: 'certo' },
  vence: { palavra: 'Perto do limite', tom: 'atencao' },
  vencido: { palavra: 'Passou do limite', tom: 'grave' },
  usado: { palavra: 'Já tirou', tom: 'neutro' },
}

const faltam = (dias: number): string => (dias === 1 ? 'falta 1 dia' : `faltam ${dias} dias`)

/**
 * Builds the first step. A published notice is checked before comunicadoEm, so when both exist the
 * person gets a button to the document instead of the date. The step stays 'agora' only when
 * neither exists, and ProximasFerias reads that state to set the next step.
 */
function passoDoAviso({ avisoPublicado, comunicadoEm }: FeriasMarcadas, verDocumentos: () => void): PassoDoPortal {
  if (avisoPublicado)
    return {
      titulo: 'Aviso publicado',
      texto: 'Está em Documentos',
      estado: 'feito',
      acao: { nome: 'Ver o aviso', aoClicar: verDocumentos },
    }
  const titulo = 'Aviso das férias'
  return comunicadoEm
    ? { titulo, texto: `Você foi avisado em ${diaBr(comunicadoEm)}`, estado: 'feito' }
    : { titulo, texto: 'A empresa ainda vai mandar', estado: 'agora' }
}

function ProximasFerias(ferias: FeriasMarcadas) {
  const { inicio, fim, dias, situacao } = ferias
  const { hoje, ir } = usePortal()
  const emCurso = situacao === 'em_curso'
  // fim is the last day off, so the return is the day after: an end on 2027-02-08 gives
  // 2027-02-09, whatever weekday that is.
  const volta = somarDias(fim, 1)
  // Days left until the start, such as 16 on 2027-01-04 for a start on 2027-01-20. A null
  // difference becomes 0, and the countdown is written only above 0, so a holiday that starts
  // today or is under way shows the date alone.
  const ate = diasEntre(hoje, inicio) ?? 0
  const aviso = passoDoAviso(ferias, () => ir('documentos'))
  // Before the start, a pending notice keeps 'Início' as 'futuro'; once the notice is 'feito',
  // 'Início' becomes the current step. During the holiday 'Início' is done and 'Volta' is current,
  // whatever happened with the notice.
  const passos: PassoDoPortal[] = [
    aviso,
    {
      titulo: 'Início',
      quando: [comInicialMaiuscula(diaPorExtenso(inicio, hoje)), ate > 0 && faltam(ate)].filter(Boolean).join(' · '),
      estado: emCurso ? 'feito' : aviso.estado === 'feito' ? 'agora' : 'futuro',
    },
    {
      titulo: 'Volta',
      quando: comInicialMaiuscula(diaPorExtenso(volta, hoje)),
      estado: emCurso ? 'agora' : 'futuro',
    },
  ]
  return (
    <SecaoDoPortal titulo={emCurso ? 'Você está de férias' : 'Suas próximas férias'}>
      <CartaoDoPortal className="flex flex-col gap-4 p-4">
        <div>
          <p className="text-2xl font-semibold text-slate-900">{diasSeguidosEmPalavras(inicio, fim, hoje)}</p>
          <p className="text-slate-600">
            {quantosDias(dias)}. Volta ao trabalho em {diaComMes(volta, hoje)}.
          </p>
        </div>
        <Passos rotulo="Etapas das férias" passos={passos} />
      </CartaoDoPortal>
    </SecaoDoPortal>
  )
}

function Periodo({ periodo }: { periodo: PeriodoNoPortal }) {
  const { hoje } = usePortal()
  const { inicio, fim, situacao, diasUsados, diasProgramados, diasRestantes, limite, entenda } = periodo
  // A zero balance gives 'usado' even when the days are only booked. With 30 days booked and 0
  // taken, 'Já tirou' would be untrue, so the seal says 'Já marcou' and keeps the same tone.
  const soMarcou = situacao === 'usado' && !diasUsados && diasProgramados > 0
  const { tom, ...dela } = SITUACOES[situacao]
  const palavra = soMarcou ? 'Já marcou' : dela.palavra
  // Zero counts become false and are filtered out when joined. With 10 days taken, 0 booked and 20
  // left, the first and third sentences remain. A null diasRestantes never reaches this text,
  // because the markup below shows a fixed sentence for a period still running.
  const conta = [
    diasUsados > 0 && `Já tirou ${quantosDias(diasUsados)}.`,
    diasProgramados > 0 && `Já marcou ${quantosDias(diasProgramados)}.`,
    !!diasRestantes && `Faltam marcar ${diasRestantes}.`,
  ]
  // The deadline appears only where days remain to be set, so 'usado' and 'correndo' leave it out.
  // The explanation of the sum is also held back while the period is running.
  return (
    <li className="flex flex-col items-start gap-1 px-4 py-3">
      <div className="flex w-full flex-wrap items-center justify-between gap-2">
        <span className="font-medium text-slate-900">{diasSeguidosEmPalavras(inicio, fim, hoje)}</span>
        <SeloDoPortal tom={tom}>{palavra}</SeloDoPortal>
      </div>
      <p className="text-sm text-slate-600">
        {diasRestantes === null ? 'Os dias ficam certos quando completar um ano.' : conta.filter(Boolean).join(' ')}
      </p>
      {situacao !== 'usado' && situacao !== 'correndo' && (
        <p className="text-sm text-slate-600">Devem sair até {diaComMes(limite, hoje)}.</p>
      )}
      {situacao !== 'correndo' && <Entenda {...entenda} />}
    </li>
  )
}

function Ferias({ programadas, periodos, saldoDias, faltamAsDeAntesDe }: FeriasNoPortal) {
  const { ir } = usePortal()
  // While this is null the question button stays hidden, the same as when 'duvida' is not among
  // the open types.
  const abertos = useTiposAbertos()
  // Both lists must be empty: someone with a booked holiday but no period to show still gets the
  // full screen.
  if (!periodos.length && !programadas.length)
    return (
      <VazioDoPortal titulo="Nada de férias ainda" texto="Você passa a ter direito depois de um ano de trabalho." />
    )
  // The list comes sorted by start, so the first one not yet 'gozada' is the holiday under way or,
  // without one, the nearest ahead.
  const proximas = programadas.find(({ situacao }) => situacao !== 'gozada')
  // A null balance hides its section, while a balance of 0 is still shown as a real answer.
  return (
    <>
      {proximas && <ProximasFerias {...proximas} />}
      {saldoDias !== null && (
        <SecaoDoPortal titulo="Saldo">
          <CartaoDoPortal className="p-4">
            <p className="text-2xl font-semibold text-slate-900">{quantosDias(saldoDias)}</p>
            <p className="text-slate-600">que ainda faltam marcar. Quem decide a data é a empresa.</p>
          </CartaoDoPortal>
        </SecaoDoPortal>
      )}
      <SecaoDoPortal titulo="Suas férias, ano a ano">
        {faltamAsDeAntesDe && (
          <AvisoDoPortal>
            As férias de antes de {diaBr(faltamAsDeAntesDe)} ainda não estão aqui. Em dúvida, pergunte ao RH.
          </AvisoDoPortal>
        )}
        <ul className="divide-y divide-slate-200 rounded-xl border border-slate-200 bg-white shadow-xs">
          {periodos.map(periodo => (
            <Periodo key={periodo.inicio} periodo={periodo} />
          ))}
        </ul>
      </SecaoDoPortal>
      {abertos?.has('duvida') && (
        <BotaoDoPortal
          tipo="segundo"
          aoClicar={() => ir(`pedir/duvida?assunto=ferias&sobre=${encodeURIComponent('Férias')}`)}
        >
          Tenho uma dúvida sobre férias
        </BotaoDoPortal>
      )}
    </>
  )
}

export const TelaFerias = () => (
  <>
    <CabecalhoDaTela titulo="Férias" voltarPara="" />
    <EstadoDaParte estado={usePortalMeu('ferias')} oQue="as férias" linhas={4}>
      {ferias => <Ferias {...ferias} />}
    </EstadoDaParte>
  </>
)
