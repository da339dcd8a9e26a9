/*
 * Opens one lotação for editing: its post, its working pattern, single adjusted days, repeated
 * days, and ending or reopening it. ComOsCadastros hands the registers to Edicao, which keeps the
 * lotação as it was opened and a draft beside it. The draft joined with the repeated days is both
 * what the check compares with the opened state and what salvarEdicao receives, so what was
 * checked is what gets written. Ending and reopening bypass the draft, write directly, and are
 * offered while nothing has been changed.
 */
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { SE_JA_SE_PUBLICOU } from '../agenda/turno'
import { useAusencias } from '../agenda/useAusencias'
import { daPessoa } from '../conferir/historicoDaEscala'
import { diasAjustadosValidos, passaASobrarIntervalo } from '../jornada/escala'
import { historicoDaJornada } from '../jornada/jornadaPorData'
import { JA_ESTA_NO_POSTO, jaEstaNoPosto, lotacaoEmVigor } from '../jornada/lotacao'
import { alternarFolga } from '../jornada/textosDaEscala'
import type { Lotacao } from '../tipos'
import { CalendarioDaLotacao } from './CalendarioDaLotacao'
import { ComOsCadastros } from './ComOsCadastros'
import { ConferenciaDaLotacao } from './ConferenciaDaLotacao'
import { type Cadastros, nomeNaLotacao } from './cadastros'
import { CampoDoPosto, CamposDaJornada, CartoesDeEscolha, ErroNoRodape } from './campos'
import { faltaNoHorario, faltaNoPadrao, jornadaMudou, jornadaParaGravar, porQueNaoReabre } from './conferirLotacao'
import { alternarDia } from './diasAjustados'
import { encerrarLotacao, reabrirLotacao } from './gravarLotacao'
import { PadraoDaLotacao } from './PadraoDaLotacao'
import { RepetirDias } from './RepetirDias'
import {
  avisoDaEdicao,
  avisoDosMantidos,
  diasRepetidos,
  type FormularioDaEdicao,
  salvarEdicao,
  type UltimaAcao,
} from './salvarEdicao'
import { pedirUltimoDia } from './ultimoDiaNoPosto'
import { useAlmocoPraticado } from './useAlmocoPraticado'
import { useDireitosNasEscalas, useLiberar } from './useCadastros'
import { useConferenciaDaLotacao } from './useConferenciaDaLotacao'
import { useRepeticao } from './useRepeticao'

interface Props {
  lotacao: Lotacao
  aoFechar: () => void
  /** Sem ele, o que aconteceu vira um recado comum. */
  aoPoderDesfazer?: (acao: UltimaAcao) => void
  /**
   * Runs after a successful save, including one that keeps the post, with the name of the post in
   * the form, or '' when the register does not have it. The result goes into avisoDaEdicao.
   */
  recadoDaTransferencia?: (postoNome: string) => string
}

/**
 * The chosen card decides what a calendar tap edits: 'dia' touches diasAjustados and leaves the
 * pattern alone, while 'escala' goes through alternarFolga and moves the pattern itself. The const
 * assertion keeps each valor a literal.
 */
const TOQUES = [
  { valor: 'dia', titulo: 'Trocar só o dia', explicacao: 'O dia tocado vira folga, ou trabalho.' },
  { valor: 'escala', titulo: 'Mover a escala', explicacao: 'O dia tocado vira o dia-base, ou a folga da semana.' },
] as const

export const AVISO_DE_REABERTA = `Lotação reaberta, com a mesma jornada. ${SE_JA_SE_PUBLICOU}`

/**
 * One button serves both directions: the same ativa value picks the label and the action, so they
 * cannot disagree.
 */
function EncerrarOuReabrir({ lotacao, cadastros, aoFechar, aoPoderDesfazer }: Props & { cadastros: Cadastros }) {
  const { gravarPeriodo } = useDireitosNasEscalas()
  const { gravar, gravando } = useGravacao()
  const liberar = useLiberar()
  const ativa = lotacaoEmVigor(lotacao)
  async function encerrar() {
    const nome = nomeNaLotacao(lotacao, cadastros) ?? 'A pessoa'
    const posto = cadastros.nomeDoPosto(lotacao.postoId) || 'o posto'
    const pergunta = { titulo: `Tirar ${nome} de ${posto}?`, confirmar: 'Encerrar' }
    const { funcionarioId } = lotacao
    // The last day is asked for before any write because encerrarLotacao needs it. Without an
    // answer the function leaves with null and the lotação stays as it was.
    const ultimoDia = await pedirUltimoDia(pergunta, funcionarioId, cadastros.pessoaDe(funcionarioId))
    if (!ultimoDia) return null
    await encerrarLotacao(lotacao, cadastros.escalas, gravarPeriodo, ultimoDia)
    const texto = `Lotação de ${nome} encerrada — saiu de ${posto}.`
    // With an undo handler the text travels inside the action and '' is returned, so the same
    // sentence is not handed over twice. Without one, the text itself is the result.
    if (!aoPoderDesfazer) return texto
    aoPoderDesfazer({ tipo: 'encerrada', lotacao, texto })
    return ''
  }
  async function reabrir() {
    // A refusal is thrown rather than returned, so gravar sees a failure and not a sentence of
    // success. The day is read at the click, not at the opening of the window.
    const recusa = porQueNaoReabre(lotacao, cadastros, diaDeHoje(), liberar)
    if (recusa) throw new Error(recusa)
    await reabrirLotacao(lotacao, cadastros.escalas, cadastros.postoDe(lotacao.postoId) ?? null)
    return AVISO_DE_REABERTA
  }
  async function agir() {
    if (await gravar(ativa ? encerrar : reabrir, 'gravar a lotação')) aoFechar()
  }
  return (
    <Botao variante="secundario" disabled={gravando} onClick={agir}>
      {ativa ? 'Encerrar a lotação' : 'Reabrir a lotação'}
    </Botao>
  )
}

/**
 * Three layers live here: aberta is the fixed baseline, escrito is what was entered, and form is
 * escrito with the interval rule applied. Fields show form, comparisons use aberta, and the write
 * uses completo.
 */
function Edicao(props: Props & { cadastros: Cadastros }) {
  const { cadastros, aoFechar, aoPoderDesfazer } = props
  // useState keeps the first value it gets, so a new lotacao prop arriving while the window is
  // open does not move the baseline under the draft.
  const [aberta] = useState(props.lotacao)
  const { id, funcionarioId } = aberta
  const hoje = diaDeHoje()
  const notificar = useToast()
  const pode = useDireitosNasEscalas()
  const {
    form: escrito,
    mudar: setForm,
    alterado,
  } = useRascunho<FormularioDaEdicao>(() => ({
    ...jornadaParaGravar(aberta),
    postoId: aberta.postoId ?? '',
    diasAjustados: diasAjustadosValidos(aberta.diasAjustados),
  }))
  const [digitouOIntervalo, setDigitouOIntervalo] = useState(false)
  // The interval is cleared in this derived value and not in the draft. With 60 in the draft, form
  // carries null while passaASobrarIntervalo holds, and 60 comes back once it stops holding. After
  // the person changes the interval, the draft's value stands.
  const form =
    !digitouOIntervalo && passaASobrarIntervalo(aberta, escrito) ? { ...escrito, intervaloMin: null } : escrito
  const [toque, setToque] = useState<'dia' | 'escala'>('dia')
  const [erro, setErro] = useState('')
  const { gravar, gravando: salvando } = useGravacao({
    frase: falha => `Não salvei: ${motivoDoErro(falha)}.`,
    mostrarErro: setErro,
  })
  // An intervaloMin equal to the one on screen does not count as typed. A tap that brings the
  // whole jornada with null, while null is already shown, therefore leaves the automatic clearing
  // switched on.
  function mudar(mudanca: Partial<FormularioDaEdicao>) {
    setErro('')
    // Tocar num dia traz a jornada inteira.
    if ('intervaloMin' in mudanca && mudanca.intervaloMin !== form.intervaloMin) setDigitouOIntervalo(true)
    // The merge starts from the draft, not from form, so an automatically cleared interval enters
    // the draft only when the change itself carries it.
    setForm(atual => ({ ...atual, ...mudanca }))
  }

  const { data: ferias } = useCollection('ferias', daPessoa(funcionarioId))
  const { data: ocorrencias } = useAusencias([daPessoa(funcionarioId)])
  const praticado = useAlmocoPraticado(funcionarioId, hoje)
  const repeticao = useRepeticao({ ...aberta, ...form }, aberta, cadastros, { ferias, ocorrencias }, hoje)
  // Repeated days stay outside the draft and are joined here: 2 days adjusted by hand plus 6
  // repeated give 8. If the repetition becomes empty, the 2 made by hand remain.
  const completo = { ...form, diasAjustados: [...form.diasAjustados, ...repeticao.dias] }
  // The draft does not know about repeated days, so they are counted apart; otherwise a window
  // with nothing but a repetition would keep Salvar disabled.
  const mexida = alterado || repeticao.dias.length > 0
  // A null depois means there is no change to check. The context follows the post in the form, so
  // a transfer is checked against its destination.
  const conferencia = useConferenciaDaLotacao({
    funcionarioId,
    pessoa: cadastros.pessoaDe(funcionarioId),
    antes: aberta,
    depois: mexida ? { ...aberta, ...completo } : null,
    lotacoes: cadastros.lotacoesDe(funcionarioId),
    nomeDoPosto: cadastros.nomeDoPosto,
    contexto: cadastros.contextoDe(form.postoId),
  })
  const aPartirDe = conferencia.troca?.aPartirDe
  const nome = nomeNaLotacao(aberta, cadastros)
  // Judged on the lotação as opened. The button that ends or reopens asks for the right alone,
  // since an ended lotação must still be reopenable here.
  const editavel = pode.editar && lotacaoEmVigor(aberta)

  const mudouDePosto = form.postoId !== aberta.postoId
  const mudouAJornada = jornadaMudou(aberta, form)
  // Errors are tied to what was changed: a lotação whose stored hours are incomplete can still
  // have single days adjusted, because horario and padrao are looked at only when the jornada
  // differs from the opened one.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    postoId:
      mudouDePosto && jaEstaNoPosto({ ...aberta, ...form }, cadastros.lotacoesDe(funcionarioId)) && JA_ESTA_NO_POSTO,
    horario: mudouAJornada && faltaNoHorario(form, aberta),
    padrao: mudouAJornada && faltaNoPadrao(form, hoje),
  }))

  async function salvar() {
    if (cobrarErros()) return
    // Field errors come first, then the repetition's error, then the impediment found by the
    // check. One message is shown and nothing is written.
    const falta = repeticao.plano?.erro || conferencia.impedimento
    if (falta) return setErro(falta)
    const salvou = await gravar(async () => {
      const salva = await salvarEdicao({ aberta, form: completo, aPartirDe, hoje, cadastros })
      // Days listed in mantidos do not count as repeated: with 6 days asked for and 2 of them in
      // mantidos, the messages speak of 4. The 2 are reported in a separate error notice, and the
      // window still closes.
      const repetidos = repeticao.dias.filter(({ data }) => !salva.mantidos.includes(data)).length
      notificar(
        avisoDaEdicao(salva, repetidos, props.recadoDaTransferencia?.(cadastros.postoDe(form.postoId)?.nome ?? '')),
      )
      if (salva.mantidos.length) notificar(avisoDosMantidos(salva.mantidos), 'error')
      const texto = `Escala de ${nome ?? 'a pessoa'}: ${diasRepetidos(repetidos)} nos próximos meses.`
      // Undo is offered when at least one repeated day went through; a save without any leaves the
      // caller's last action alone.
      if (repetidos) aoPoderDesfazer?.({ tipo: 'repeticao', escalaId: id, serieId: repeticao.serie, texto })
      return ''
    })
    if (salvou) aoFechar()
  }

  // Both branches start from form, so consecutive taps build on the values on screen. Tapping
  // changes the draft and writes nothing until Salvar.
  const tocar = (dia: Dia) =>
    mudar(toque === 'dia' ? { diasAjustados: alternarDia(form.diasAjustados, form, dia) } : alternarFolga(form, dia))
  // An ended lotação gets a disabled fieldset, no Salvar and no tap handler. Changing the type of
  // jornada also empties diasFolga, so days off marked under the old type do not carry over. The
  // calendar receives completo's days, which shows the repetition before it is saved.
  return (
    <Janela
      open
      size="xl"
      title={`Escala de ${nome ?? seNaoVeio('funcionarios_quadro', 'Func. removido')}`}
      subtitulo={conferencia.pessoa?.cargo}
      alterada={mexida}
      aoFechar={aoFechar}
      footer={
        <>
          <ErroNoRodape erro={erro} />
          {pode.editar && !mexida && <EncerrarOuReabrir {...props} lotacao={aberta} />}
        </>
      }
      principal={
        editavel && {
          rotulo: 'Salvar',
          gravando: salvando,
          disabled: !mexida || conferencia.lendo,
          aoClicar: salvar,
        }
      }
    >
      <div className="grid gap-6 lg:grid-cols-2">
        <fieldset disabled={!editavel} className="flex min-w-0 flex-col gap-4">
          {!lotacaoEmVigor(aberta) && (
            <NotaDoFormulario tom="atencao">Lotação encerrada: reabra para mudá-la.</NotaDoFormulario>
          )}
          <CampoDoPosto
            cadastros={cadastros}
            valor={form.postoId}
            erro={erros.postoId}
            aoMudar={postoId => mudar({ postoId })}
          />
          <CamposDaJornada
            jornada={form}
            erroNoHorario={erros.horario}
            praticado={praticado}
            aoMudar={mudar}
            aoMudarOTipo={tipoJornada => mudar({ tipoJornada, diasFolga: [] })}
          />
          <PadraoDaLotacao jornada={form} hoje={hoje} erro={erros.padrao} aoMudar={mudar} />
          <ConferenciaDaLotacao conferencia={conferencia} />
        </fieldset>
        <div className="flex min-w-0 flex-col gap-3">
          {editavel && <CartoesDeEscolha rotulo="Ao tocar num dia" opcoes={TOQUES} valor={toque} aoMudar={setToque} />}
          <CalendarioDaLotacao
            jornada={{ ...aberta, ...form, ...historicoDaJornada(conferencia.troca?.atual, form, aPartirDe ?? hoje) }}
            diasAjustados={completo.diasAjustados}
            ferias={ferias}
            hoje={hoje}
            umDiaSo={toque === 'dia'}
            aoTocar={editavel ? tocar : undefined}
          />
          {editavel && <RepetirDias repeticao={repeticao} />}
        </div>
      </div>
    </Janela>
  )
}

/** Muda a jornada, transfere, troca dias, encerra e reabre. */
export const JanelaDaLotacao = (props: Props) => (
  <ComOsCadastros aoFechar={props.aoFechar}>{cadastros => <Edicao {...props} cadastros={cadastros} />}</ComOsCadastros>
)
