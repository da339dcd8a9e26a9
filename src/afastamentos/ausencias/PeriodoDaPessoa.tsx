/*
 * Shows one period in which a person is off the schedule, with its status, salary decision, INSS
 * and eSocial follow-up and change trail. The parent owns which form is open, and hands over the
 * actions only to those who may change things. Each form builds an action and sends it through
 * `acoes.executar`, closing itself only when that reports success. Recording a return also reads
 * the person's absences, because a medical certificate may run past the chosen date.
 */
import { onde } from '@nuvem/cliente/banco'
import { type ReactNode, useState } from 'react'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { estadoAoLer, seTiverAcesso } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  afastamentoPeloInss,
  MOTIVOS_DE_ZERAR,
  OPCOES_DE_SALARIO,
  precisaDecidirSalario,
  rotuloDoPeriodo,
} from '@/escalas/jornada/escalaZerada'
import { SEM_FIM } from '@/escalas/jornada/lotacoesVividas'
import type { EscalaZerada, PeriodoZerado, SalarioDosDiasZerados } from '@/escalas/tipos'
import { SelecaoDoSalario } from '@/escalas/zerar/CamposDoMotivo'
import { fimPelaVolta } from '@/escalas/zerar/planoDeZerar'
import { textoDaTrilha } from '@/escalas/zerar/trilha'
import type { AcoesDaAba } from '@/escalas/zerar/useAcaoDaEscalaZerada'
import { EsocialDoPeriodo } from '@/esocial/afastamentos/EsocialDoPeriodo'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { AcompanhamentoDoInssDoPeriodo } from '../inss/AcompanhamentoDoInssDoPeriodo'
import { atestadoDepoisDaVolta, outroAtestadoDepoisDaVolta, podeEncurtarAtestado } from './atestadoDepoisDaVolta'
import { useLeSaude } from './saudeDaAusencia'

/**
 * The two forms exclude each other, since the parent holds a single value; null means neither is
 * open.
 */
export type FormularioDoLancamento = 'volta' | 'cancelar'

interface PropsDoFormulario {
  periodoId: string
  periodo: Props['periodo']
  acoes: AcoesDaAba
  aoFechar: () => void
}

/**
 * The days that go back to the normal schedule, handed to `executar` with the action. Example: for
 * a period ending 2026-03-31 and a return on 2026-03-20, the range is 20 to 31 March. A period
 * with no end runs to `SEM_FIM`, and without a person there is no range at all.
 */
const diasDeVolta = ({ funcionarioId, fim }: Props['periodo'], de: Dia) =>
  funcionarioId ? { funcionarioId, de, ate: fim || SEM_FIM } : undefined

const Linha = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap items-end gap-2">{children}</div>
)

/**
 * Takes no close callback: the box goes away when the period comes back with `salario` filled in.
 */
function DecisaoDoSalario({ periodoId, acoes }: Omit<PropsDoFormulario, 'aoFechar' | 'periodo'>) {
  const [salario, setSalario] = useState<SalarioDosDiasZerados | ''>('')
  // With nothing chosen this stops at the empty string and sends no action, the same condition
  // that disables the button.
  const gravar = () =>
    salario &&
    acoes.executar({ acao: 'decidirSalario', periodoId, salario }, 'Decisão gravada: a Prévia da Folha segue ela.')
  return (
    <Aviso gravidade="impede">
      <Linha>
        <CampoForm label="Falta dizer se o salário desses dias é pago — o fechamento da folha está travado por isso">
          <SelecaoDoSalario value={salario} onChange={({ target }) => setSalario(target.value as typeof salario)} />
        </CampoForm>
        <Botao disabled={!salario || acoes.ocupado} onClick={gravar}>
          Gravar
        </Botao>
      </Linha>
    </Aviso>
  )
}

function Cancelamento({ periodoId, periodo, acoes, aoFechar }: PropsDoFormulario) {
  const [motivo, setMotivo] = useState('')
  // Cancelling gives back the period from its first day, unlike a return, which gives back only
  // the days from the chosen date on. If the action fails the form stays open with the typed
  // reason.
  async function confirmar() {
    const aviso = 'Lançamento cancelado: nesses dias vale a escala normal de novo.'
    const dias = diasDeVolta(periodo, periodo.inicio)
    if (await acoes.executar({ acao: 'cancelar', periodoId, motivo }, aviso, dias)) aoFechar()
  }
  return (
    <Linha>
      <CampoForm label="Por que cancelar? (lançado por engano…)" className="max-w-md grow basis-64">
        <CampoTexto autoFocus maxLength={200} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
      <Botao variante="perigo" disabled={!motivo.trim() || acoes.ocupado} onClick={confirmar}>
        Confirmar
      </Botao>
      <Botao variante="secundario" onClick={aoFechar}>
        Voltar
      </Botao>
    </Linha>
  )
}

/** Do atestado que iria além da volta, o que fazer com os dias a mais; quem não os pode tirar sabe a quem pedir. */
function useAtestadoDepoisDaVolta(periodo: Props['periodo'], volta: Dia) {
  const { ator } = useAuth()
  const { funcionarioId = '' } = periodo
  // Reads the person's absences with no date limit, so changing the return date only recomputes
  // the comparison and needs no other query.
  const { data, ...leitura } = useOcorrencias(AUSENCIAS, onde('funcionarioId', '==', funcionarioId))
  // Starts false, so shortening is the default and the user must untick the box to keep the extra
  // days. The checkbox shows the opposite of this value.
  const [manter, setManter] = useState(false)
  // Null until a date is chosen, and when no certificate runs past it. An empty date must not
  // reach the comparison.
  const aMais = volta ? atestadoDepoisDaVolta(periodo, volta, data) : null
  // The same permission picks the message and the effect: with it the user gets a checkbox,
  // without it a notice saying whom to ask.
  const pode = podeEncurtarAtestado(ator)
  const outro = volta ? outroAtestadoDepoisDaVolta(periodo, volta, data) : undefined
  const desde = diaBr(volta)
  // `leitura` lets the caller tie its save to the absences read, `encurtar` goes into the action
  // and `caixa` is drawn under the form. `encurtar` is true only if there are extra days, the user
  // may remove them and the box is still ticked.
  return {
    leitura: estadoAoLer('as ausências', seTiverAcesso(leitura)),
    encurtar: !!aMais && pode && !manter,
    caixa: (
      <>
        {aMais && pode && (
          <LinhaDeMarcar checked={!manter} aoMudar={marcada => setManter(!marcada)}>
            O atestado vai até {diaBr(aMais.ate)}: tirar dele os dias a partir de {desde}
          </LinhaDeMarcar>
        )}
        {aMais && !pode && (
          <Aviso>
            Há ausência lançada até {diaBr(aMais.ate)}. Peça a quem exclui ausências, no RH, que tire dela os dias a
            partir de {desde}: enquanto lá estiverem, a pessoa continua fora da agenda e dos vales.
          </Aviso>
        )}
        {outro && pode && <OutroAtestado outro={outro} />}
      </>
    ),
  }
}

/**
 * A certificate of a single day has equal ends and reads "em 18/11/2026"; a longer one gives both
 * dates.
 */
function OutroAtestado({ outro: { de, ate } }: { outro: Periodo }) {
  return (
    <Aviso>
      Depois da volta há outro atestado, {de === ate ? `em ${diaBr(de)}` : `de ${diaBr(de)} a ${diaBr(ate)}`}: se já não
      vale, exclua-o em "Ausências".
    </Aviso>
  )
}

/**
 * Keeps the return date here and shares it with the hook, so the notice about the certificate
 * follows the field as it changes.
 */
function Volta({ periodoId, periodo, acoes, aoFechar }: PropsDoFormulario) {
  const [volta, setVolta] = useState('')
  const { leitura, encurtar, caixa } = useAtestadoDepoisDaVolta(periodo, volta)
  // The save is wrapped with the state of the absence read because `encurtar` is worked out from
  // those records. Deciding before they arrive would take a missing answer for "no certificate
  // runs past the return".
  const gravar = useDepoisDeLer(leitura, async () => {
    const aviso = `Volta registrada: a escala vale de novo a partir de ${diaBr(volta)}.`
    // The action carries the end of the period, not the return date, so the typed day is converted
    // first. The `!` relies on the button being disabled while `volta` is empty.
    const acao = { acao: 'encerrar' as const, periodoId, fim: fimPelaVolta(volta)!, encurtarAtestado: encurtar }
    if (await acoes.executar(acao, aviso, diasDeVolta(periodo, volta))) aoFechar()
  })
  return (
    <>
      <Linha>
        <CampoForm label="Volta ao trabalho em" className="w-48">
          <CampoData value={volta} aoMudar={setVolta} />
        </CampoForm>
        <Botao
          disabled={!volta || acoes.ocupado}
          onClick={() => gravar().catch(falha => acoes.setErro(mensagemDeErro(falha, 'gravar a volta')))}
        >
          Gravar a volta
        </Botao>
        <Botao variante="secundario" onClick={aoFechar}>
          Voltar
        </Botao>
      </Linha>
      {caixa}
    </>
  )
}

interface Props {
  /**
   * The fields of `EscalaZerada` are optional here, so the person, the trail and the rest may be
   * missing and are tested before use.
   */
  periodo: PeriodoZerado & Partial<EscalaZerada>
  /** Nulas para quem só olha. */
  acoes: AcoesDaAba | null
  aberto: FormularioDoLancamento | null
  /**
   * Called with null to close whichever form is open.
   */
  abrir: (formulario: FormularioDoLancamento | null) => void
}

export function PeriodoDaPessoa({ periodo, acoes, aberto, abrir }: Props) {
  const { id, funcionarioId, fim, motivo, observacao, salario, canceladoEm, trilha } = periodo
  const leSaude = useLeSaude()
  // One value gates the action buttons, the salary question and both forms. It is falsy for those
  // who only look and for a cancelled period, so neither can start a change. Its fields are spread
  // straight into the forms.
  const formulario = acoes && !canceladoEm && { periodoId: id, periodo, acoes, aoFechar: () => abrir(null) }
  // Searches from the end, so when several steps carry a reason the latest one is shown. The
  // header applies the reverse of the end-date rule: a `fim` of 2026-03-19 reads as a return on
  // 20/03/2026.
  const porQueCancelou = trilha?.findLast(passo => passo.motivo)?.motivo
  return (
    <li className="flex flex-col gap-1.5 py-3 text-sm text-slate-700">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <p className={juntarClasses('font-medium', canceladoEm ? 'text-slate-600 line-through' : 'text-slate-900')}>
          {rotuloDoPeriodo(periodo)}
          {motivo && ` · ${MOTIVOS_DE_ZERAR[motivo] ?? motivo}`}
        </p>
        {canceladoEm ? (
          <Selo>Cancelado</Selo>
        ) : (
          <Selo tom={fim ? 'neutro' : 'atencao'}>
            {fim ? `Volta em ${diaBr(somarDias(fim, 1))}` : 'Sem data de volta'}
          </Selo>
        )}
        {formulario && !aberto && (
          <div className="flex flex-wrap gap-1 sm:ml-auto">
            <Botao variante="secundario" onClick={() => abrir('volta')}>
              {fim ? 'Mudar a volta' : 'Registrar a volta'}
            </Botao>
            <Botao variante="fantasma" onClick={() => abrir('cancelar')}>
              Cancelar lançamento
            </Botao>
          </div>
        )}
      </div>
      {observacao && <p className="break-words">{observacao}</p>}
      {salario && <p>Salário nesses dias: {OPCOES_DE_SALARIO[salario]}</p>}
      {afastamentoPeloInss(motivo) && !canceladoEm && (
        <AcompanhamentoDoInssDoPeriodo
          periodo={periodo}
          nome={periodo.funcionarioNome ?? ''}
          leSaude={leSaude}
          hoje={hoje()}
          mostrarPendencias={3}
        />
      )}
      {funcionarioId && <EsocialDoPeriodo periodo={periodo} funcionarioId={funcionarioId} />}
      {porQueCancelou && <p className="break-words">Cancelado porque: {porQueCancelou}</p>}
      {trilha && <p className="text-xs text-slate-600">{textoDaTrilha(trilha)}</p>}
      {formulario && precisaDecidirSalario(motivo) && !salario && <DecisaoDoSalario {...formulario} />}
      {formulario && aberto === 'volta' && <Volta {...formulario} />}
      {formulario && aberto === 'cancelar' && <Cancelamento {...formulario} />}
    </li>
  )
}
