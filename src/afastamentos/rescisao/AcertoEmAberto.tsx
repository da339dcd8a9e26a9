/*
 * Builds the settlement of someone who is leaving while it can still change, either to confirm the
 * dismissal or, when aoRetificar is given, to correct it. useAcerto supplies the facts for the
 * chosen last day; the user's choices are laid over its suggestions, and from both come the entry,
 * the term, the notices and whatever blocks each action. The term is calculated on each render and
 * not kept in state, so it follows the fields as they change. Rectifying leaves out the waits and
 * notices that concern only a new confirmation.
 */
import { useState } from 'react'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { AvisoDoQueTemConsigo } from '@/cadastro/saida/AvisoDoQueTemConsigo'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes, mesBr } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { fraseDosValesNaSaida } from '@/folha/rescisao/mesDaSaida'
import { type Rescisao, vencimentoDaRescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { lancamentosNoTermo } from '@/folha/rescisao/verbasDoMes'
import { type EscolhasDoAcerto, entradaDoAcerto, erroDoDiaDoAviso, motivoSugerido } from './apurarAcerto'
import { ContaCorrenteNaSaida, QuadroDosCartoesNaSaida } from './BeneficiosNaSaida'
import { CamposDoAcerto } from './CamposDoAcerto'
import { ConfirmarDesligamento, type PropsDeConfirmar } from './ConfirmarDesligamento'
import { calcularRescisao } from './calcularRescisao'
import { EmAbertoNaSaida } from './EmAbertoNaSaida'
import { esperasDaConfirmacao, mesesPorAcertar } from './esperasDaConfirmacao'
import { avisosDasFeriasPerdidas } from './feriasPerdidas'
import { garantiasDeQuemSai } from './garantiasDeQuemSai'
import { avisosDosTermosSemEfeito } from './jaPago'
import { QuadroDoMesFechado, QuadrosDasGarantias } from './QuadrosDoAcerto'
import { RetificarDesligamento } from './RetificarDesligamento'
import type { RegistrosDoAcerto } from './registrosDoAcerto'
import { ImprimirOTermo, RODAPE_DO_ACERTO, TermoNaTela } from './TermoNaTela'
import { useAcerto } from './useAcerto'

interface Props extends Pick<PropsDeConfirmar, 'deNovo' | 'aoConfirmar'> {
  func: Funcionario
  /** Sem o motivo, vale o que o último dia sugere, até alguém escolher outro. */
  iniciais: Omit<EscolhasDoAcerto, 'motivo'> & Partial<Pick<EscolhasDoAcerto, 'motivo'>>
  todasAsRescisoes: readonly Rescisao[]
  /** O termo só vai corrigir o que o governo já aceitou. */
  aoRetificar?: () => void
}

/** Enquanto o servidor não os refaz, os meses pagos que mudaram seguram a saída. */
function useMesesSemDiferenca(registros: RegistrosDoAcerto | undefined, func: Funcionario, dia: Dia) {
  // A date still being typed, or records not yet read, gives no months and therefore a null key.
  const mudaram = registros && ehDiaIso(dia) ? mesesPorAcertar(registros, func, dia) : []
  const recados = registros?.recadosDosMesesPagos.map(({ ultimaMudancaEm }) => ultimaMudancaEm)
  // The key carries everything that should cause a new question: the person, the last day, the
  // changed months and the time of each month's last change. With 2025-03 and 2025-04 changed it
  // begins 'ana,2025-06-10,2025-03,2025-04'. Another change to March alters only the times, yet
  // that is enough for the earlier answer not to be reused. Months exist only when registros does,
  // which is why recados can be asserted.
  const chave = mudaram.length ? [func.id, dia, ...mudaram, ...recados!].join() : null
  const { atual } = useLeitura(chave, () =>
    pedirAoEsocial<typeof import('./servidor/mesesSemDiferenca.acao')>({
      acao: 'mesesSemDiferenca',
      funcionarioId: func.id,
      desligamento: dia,
    }),
  )
  // Until an answer arrives, no month counts as being without a difference, so the changed ones go
  // on holding the exit.
  return atual?.valor?.meses ?? []
}

const VALE_PENDENTE = 'Esta pessoa recebe adiantamento: informe o vale pago no mês da saída (0, se não foi pago).'
const MES_A_CONFERIR = 'O mês da saída já foi fechado com esta pessoa: confira-o e marque que conferiu.'

export function AcertoEmAberto({ func, iniciais, todasAsRescisoes, aoRetificar, ...confirmacao }: Props) {
  // iniciais is read only on the first render: a later change to the prop does not reset what is
  // on screen.
  const [digitadas, setEscolhas] = useState(iniciais)
  // Keeps the month checked and not a yes or no, so moving the last day to another closed month
  // asks again: a tick for 2025-05 does not count for 2025-06.
  const [mesConferido, setMesConferido] = useState('')
  const mudar = (parte: Partial<EscolhasDoAcerto>) => setEscolhas(atuais => ({ ...atuais, ...parte }))
  // Only the last day goes into this reading; the other choices act later, in entradaDoAcerto,
  // without reading anything again.
  const { acerto, registros, erro, semDadosDeSaude, baseLegal } = useAcerto(func, digitadas.desligamento)
  // When rectifying, or before the settlement is ready, the hook is still called but gets
  // undefined and has no months to ask about.
  const semDiferenca = useMesesSemDiferenca(
    acerto && !aoRetificar ? registros : undefined,
    func,
    digitadas.desligamento,
  )
  // What was typed is spread last and wins over the suggestions. Until someone picks a reason, it
  // follows the last day. A key present with the value undefined would erase the suggestion, so an
  // unset choice must be left out of the object.
  const escolhas = {
    pagamentoEm: acerto?.pagamentoSugerido,
    motivo: motivoSugerido(func, digitadas.desligamento),
    ...digitadas,
  }
  // Built before the early return so that the fields stay on screen during the reading and after
  // an error, when the date may need to be changed.
  const campos = <CamposDoAcerto escolhas={escolhas} mudar={mudar} acerto={acerto} />
  if (!acerto || !registros)
    return (
      <>
        {campos}
        {erro ? (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        ) : (
          <Esqueleto linhas={10} altura="h-6" />
        )}
      </>
    )

  // trabalhouDepois must be in date order, since its last item is shown as the latest day worked.
  const { desligamento, fechado, media, decimo, trabalhouDepois } = acerto
  // A set, because the same month can be both paid and still to pay after the exit, and the notice
  // should name it once.
  const depoisDaSaida = new Set(
    [...acerto.pagoDepoisDaSaida, ...acerto.porPagarDepoisDaSaida].map(({ competencia }) => mesBr(competencia)),
  )
  // These notices apply only while the month of the exit is open; the filter drops the phrase
  // about the vales when there is nothing to say.
  const doMesAberto = fechado
    ? []
    : [...acerto.diasDoInss, ...acerto.faltasSemTurno, fraseDosValesNaSaida(acerto.linha)].filter(Boolean)
  const { entrada, valePendente } = entradaDoAcerto(acerto, escolhas)
  const termo = calcularRescisao(entrada, baseLegal)
  const garantias = garantiasDeQuemSai(registros, { func, desligamento, motivo: escolhas.motivo })
  // The waits hold back a new confirmation only. Months the server found without a difference are
  // passed in so that they can stop holding the exit.
  const esperas = aoRetificar ? [] : esperasDaConfirmacao(registros, { func, desligamento, hoje: hoje(), semDiferenca })
  // Prefers the record read along with the settlement; the one from the props serves when that
  // reading brought none.
  const ficha = registros.funcionarios[0] ?? func
  // With no closed month this is false, as the initial text is never equal to undefined; the
  // button asks for the check only when fechado exists.
  const conferiu = mesConferido === fechado?.competencia
  // Only the first reason found is shown: the convention, then the day of the notice, then the
  // missing vale. It blocks printing, rectifying and confirming alike. The waits and the unchecked
  // month are added to the confirmation alone, so the term can be printed while they last.
  const bloqueio =
    garantias.daConvencao.bloqueio ?? erroDoDiaDoAviso(acerto, escolhas) ?? (valePendente ? VALE_PENDENTE : null)
  // Unticking the closed month clears the stored value and blocks the confirmation again. A
  // transport discount nobody typed is shown as 0 but enters the choices only when changed.
  // EmAbertoNaSaida receives the entries already in this term, taken from the same entry and term
  // that are printed and confirmed, so the three must keep sharing these variables.
  return (
    <>
      {campos}
      <QuadrosDasGarantias {...garantias} />
      {semDadosDeSaude && (
        <Aviso gravidade="info">
          Seu acesso não lê os atestados: as garantias que saem deles só aparecem para o RH.
        </Aviso>
      )}
      {esperas.length > 0 && (
        <Aviso gravidade="impede">
          {esperas.map(espera => (
            <p key={espera} className="not-first:mt-1">
              {espera}
            </p>
          ))}
        </Aviso>
      )}
      {valePendente && <Aviso>{VALE_PENDENTE}</Aviso>}
      {fechado && (
        <QuadroDoMesFechado
          fechado={fechado}
          conferiu={conferiu}
          aoConferir={marcou => setMesConferido(marcou ? fechado.competencia : '')}
        />
      )}
      {aoRetificar && depoisDaSaida.size > 0 && (
        <Aviso>
          A folha paga esta pessoa depois desse último dia ({[...depoisDaSaida].join(', ')}): confira a data.
        </Aviso>
      )}
      {trabalhouDepois.length > 0 && (
        <Aviso>
          A pessoa bateu o ponto em {pluralizar(trabalhouDepois.length, 'dia', 'dias')} depois desse último, até{' '}
          {diaEMes(trabalhouDepois.at(-1))}, e o termo não paga esse trabalho: confira a data.
        </Aviso>
      )}
      {[
        ...avisosDasFeriasPerdidas(registros, acerto),
        ...acerto.feriasCanceladas,
        ...(aoRetificar
          ? []
          : [
              ...avisosDosTermosSemEfeito(todasAsRescisoes, acerto),
              ...acerto.abaixoDoMinimo,
              ...acerto.convencaoVencida,
              ...doMesAberto,
            ]),
      ].map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      {!aoRetificar && (
        <EmAbertoNaSaida
          acerto={acerto}
          registros={registros}
          noTermo={lancamentosNoTermo({ origem: { calculo: entrada }, termo })}
        />
      )}
      <TermoNaTela termo={termo} />
      <div className="flex flex-col gap-1 text-xs text-slate-600">
        <p>{media.explicacao}</p>
        {decimo.explicacao && <p>{decimo.explicacao}</p>}
        <p>{vencimentoDaRescisao(desligamento, escolhas.pagamentoEm).frase}</p>
      </div>
      <QuadroDosCartoesNaSaida
        ficha={ficha}
        linha={acerto.linha}
        competencia={acerto.doMes.competencia}
        descontoVT={escolhas.descontoVT ?? 0}
        aoMudarDescontoVT={descontoVT => mudar({ descontoVT })}
      />
      {!aoRetificar && <AvisoDoQueTemConsigo ficha={func} />}
      <ContaCorrenteNaSaida func={func} mesDaSaida={acerto.doMes.competencia} />
      <div className={RODAPE_DO_ACERTO}>
        <ImprimirOTermo func={func} entrada={entrada} termo={termo} bloqueio={bloqueio} />
        {aoRetificar ? (
          <RetificarDesligamento
            func={func}
            entrada={entrada}
            termo={termo}
            bloqueio={bloqueio}
            aoRetificar={aoRetificar}
          />
        ) : (
          <ConfirmarDesligamento
            func={func}
            entrada={entrada}
            termo={termo}
            {...confirmacao}
            bloqueio={bloqueio ?? esperas[0] ?? (fechado && !conferiu ? MES_A_CONFERIR : null)}
            conferiuMesFechado={conferiu}
          />
        )}
      </div>
    </>
  )
}
