/*
 * Runs the editing of one measurement and returns, as a single object, everything the form
 * sections need. An open measurement is the saved record with the draft laid over it, while a
 * closed one is the saved record alone; coverage, contract, warnings and invoice preview are
 * derived from that result on each render. User actions pass through acao, which checks the form,
 * blocks a second action and turns failures into toasts. Closing saves the draft first, because
 * the later step needs the saved id.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { useAmbiente, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { contratoNoMes } from '../../contratos/contratoNoMes'
import { contratoAteOEncerramento } from '../../contratos/contratoSituacao'
import { useEmissaoComTriagem } from '../../emitir/useEmissaoComTriagem'
import { canceladaDoMes, digitadoParaAMedicao } from '../../fatura/digitadoParaOMes'
import { faltaEmitir } from '../../fatura/situacaoDaFatura'
import { faturasVivasDoContratoNoMes, podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { useControlesDoFaturamento } from '../../fechamento/useControlesDoFaturamento'
import { comDeducoesDoMes } from '../../retencoes/deducoes'
import type { Contrato, Fatura } from '../../tipos'
import { coberturaDosPostos, IMR_PADRAO } from '../coberturaDosPostos'
import { confirmacaoDasFaltas, confirmacaoSemValor } from '../confirmacaoDasFaltas'
import {
  cabeOAvisoDaRegra,
  corpoCongelado,
  faturaDaMedicao,
  fechamentoDaMedicao,
  vencimentoSeSairHoje,
} from '../faturaDaMedicao'
import {
  type Apuracao,
  apurarNoServidor,
  comGenteNoMes,
  enviarParaAtesto,
  fecharMedicao,
  gravarMedicao,
  lerFaltasDaMedicao,
  reabrirMedicao,
} from '../gravarMedicao'
import {
  avisoDoContratoQueMudou,
  avisoDoMesForaDoContrato,
  avisoDoQueFaltaAosPostos,
  avisoDosPostosPorMedir,
  CLIENTE_SEM_POSTO,
  comOContratoDeAgora,
  comOEfetivoDosPostos,
  comOPrecoEscrito,
  comOsTurnosContados,
  paraMontar,
  pedeOutraContagem,
  postosAConferir,
  postosDaMedicao,
  recusaDeRepetir,
} from '../montarMedicao'
import type { Medicao, PostoMedido } from '../tipos'
import type { DadosDasMedicoes } from './useMedicoes'

/**
 * Only these fields can be edited. Status, atesto and faturaGeradaId stay outside, so laying the
 * draft over the saved record cannot overwrite them.
 */
type Rascunho = Pick<
  Medicao,
  'contratoId' | 'clienteId' | 'clienteNome' | 'competencia' | 'postos' | 'montadaCom' | 'indicadores' | 'imr'
>

function rascunhoDe(guardada: Medicao | undefined): Rascunho {
  const {
    contratoId = '',
    clienteId = '',
    clienteNome = '',
    postos = [],
    montadaCom,
    indicadores = [],
    imr = IMR_PADRAO,
  } = guardada ?? {}
  // A new measurement starts on the month before the current one: on 2025-03-10 the slice gives
  // '2025-03' and the draft gets '2025-02'.
  const competencia = guardada?.competencia ?? mesAnterior(hoje().slice(0, 7))
  return { contratoId, clienteId, clienteNome, competencia, postos, montadaCom, indicadores, imr }
}

/** O corpo que a fatura terá, ou por que não se deixa calcular. */
function previaDaFatura(
  medicao: Medicao,
  contexto: Parameters<typeof faturaDaMedicao>[1] | undefined,
  deducoesInss: Fatura['deducoesInss'],
) {
  try {
    // A frozen body comes first, so where one exists the invoice is not recalculated. With neither
    // a frozen body nor a contexto, corpo is undefined and there is no bloqueio.
    return { corpo: corpoCongelado(medicao, deducoesInss) ?? (contexto && faturaDaMedicao(medicao, contexto)) }
  } catch (erro) {
    // This runs during render, so an error that escaped would break the page; its message is shown
    // in the values section instead.
    return { bloqueio: (erro as Error).message }
  }
}

/** O que alguém escreveu na prevista que a fatura da medição vai substituir, ou na que se cancelou. */
function useDigitado({ contratoId, competencia }: Medicao) {
  // Hooks must run on each render, so a missing contract switches the collection instead of
  // skipping the call.
  const { data: faturas } = useCollection(contratoId ? 'faturas' : semColecao, onde('contratoId', '==', contratoId))
  return digitadoParaAMedicao(
    faturasVivasDoContratoNoMes(faturas, contratoId, competencia).find(faltaEmitir),
    canceladaDoMes(faturas, contratoId, competencia),
  )
}

export function useEdicaoDaMedicao(dados: DadosDasMedicoes, idInicial: string) {
  const notificar = useToast()
  const ambiente = useAmbiente()
  const controles = useControlesDoFaturamento()
  const { emitir, janelaDaTriagem } = useEmissaoComTriagem(controles)
  // idInicial matters only on the first render. After a first save, gravar stores the new id here
  // and guardada can be found in the list.
  const [id, setId] = useState(idInicial)
  const guardada = dados.medicoes.find(uma => uma.id === id)
  const { form, mudar, salvo, alterado, marcarSalvo } = useRascunho(() => rascunhoDe(guardada))
  const [apuracao, setApuracao] = useState<Apuracao | null>(null)
  // Name of the running action, empty when idle. Sections use it to lock their buttons.
  const [fazendo, setFazendo] = useState('')

  const aberta = !guardada || guardada.status === 'Aberta'
  // The order of the spreads matters: the draft wins over the saved record, and id and status win
  // over both.
  const medicao: Medicao = aberta ? { ...guardada, ...form, id, status: 'Aberta' } : guardada
  const guardado = dados.contratos.get(medicao.contratoId)
  // The contract as it stood in the measured month and limited by its closings, not the record as
  // it is today.
  const contrato = guardado && ateOEncerramento(guardado, medicao.competencia)
  const contarDeNovo = aberta && !!contrato && pedeOutraContagem(medicao, contrato)
  // Paused while an action runs, because a record being saved may reach the list before id points
  // to it and look like a repetition.
  const repetida = aberta && !fazendo ? recusaDeRepetir(medicao, dados.medicoes) : null
  const cobertura = coberturaDosPostos(medicao)
  const cliente = dados.clientes.get(medicao.clienteId) ?? null
  const lei = {
    ...dados.contexto,
    cliente,
    empresa: dados.empresas.find(empresa => empresa.id === contrato?.empresaId) ?? null,
    postosDoCliente: dados.postos.filter(
      ({ clienteId, contratoId }) => clienteId === medicao.clienteId || contratoId === medicao.contratoId,
    ),
  }
  const { deducoesInss } = useDigitado(medicao)
  // Deductions typed on an invoice of the month go into the contract when there are any; otherwise
  // the contract is used as it is. Without a contract, contexto is undefined too, and with it the
  // due date.
  const doMes = (contrato && deducoesInss && comDeducoesDoMes(contrato, deducoesInss)) || contrato
  const contexto = doMes && { contrato: doMes, cliente, lei, calendarioUtil: lei.calendarioUtil, hoje: hoje() }
  const fatura = previaDaFatura(medicao, contexto, deducoesInss)

  function ateOEncerramento(deAgora: Contrato, competencia: Mes): Contrato {
    const encerramentos = dados.encerramentos.filter(({ contratoId }) => contratoId === deAgora.id)
    return contratoAteOEncerramento(contratoNoMes(deAgora, competencia), encerramentos)
  }

  /** Outro contrato, ou outro mês, tem outros postos e outro valor: a contagem recomeça. */
  async function montar(contratoId: string, competencia: Mes) {
    const deAgora = dados.contratos.get(contratoId)
    const escolhido = deAgora && ateOEncerramento(deAgora, competencia)
    // The shift lists belong to the previous contract or month, so they go before anything else.
    setApuracao(null)
    if (!escolhido) return mudar({ ...form, competencia })
    const montadaCom = paraMontar(escolhido, competencia)
    // Called twice: first without the lookup, then with the set of closed posts that had people in
    // the month.
    const postosCom = (comGente?: ReadonlySet<string>) =>
      postosDaMedicao(escolhido, dados.postos, montadaCom.valorCentavos, competencia, comGente)
    const { clienteId } = escolhido
    const clienteNome = dados.clientes.get(clienteId)?.nome ?? ''
    let postos = postosCom()
    // The draft is filled at once, so the form does not wait for the server lookup below.
    mudar({ ...form, contratoId, competencia, postos, montadaCom, clienteId, clienteNome })
    const fechados = postosAConferir(escolhido, dados.postos, competencia)
    // A failed lookup becomes an empty set, which leaves the first list of posts in place after
    // the toast.
    const comGente = await comGenteNoMes(fechados, competencia).catch(erro => {
      notificar(mensagemDeErro(erro, 'conferir os postos já fechados'), 'error')
      return new Set<string>()
    })
    if (comGente.size) {
      postos = postosCom(comGente)
      // The user may have picked something else during the lookup. If contract A was chosen and
      // then B, the late answer for A finds another contratoId and changes nothing.
      const aindaEste = (atual: Rascunho) => atual.contratoId === contratoId && atual.competencia === competencia
      mudar(atual => (aindaEste(atual) ? { ...atual, postos } : atual))
    }
    // Checked only now, because a contract whose posts are all closed starts with an empty list
    // that the lookup may still fill.
    if (!postos.length) notificar(CLIENTE_SEM_POSTO, 'error')
  }

  function usarOContratoDeAgora() {
    mudar({ ...form, ...(contrato && comOContratoDeAgora(medicao, contrato)) })
  }

  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    contratoId: !contrato && 'Escolha o contrato.',
    competencia: repetida,
  }))
  // Wraps a step into a click handler. An error thrown inside an async step arrives as a
  // rejection, so it ends in a toast and fazendo is still cleared afterwards.
  const acao = (nome: string, falha: (erro: unknown) => string, fazer: () => Promise<unknown>) => async () => {
    if (fazendo || cobrarErros()) return
    setFazendo(nome)
    await fazer().catch(erro => notificar(falha(erro), 'error'))
    setFazendo('')
  }
  const aoSalvar = (erro: unknown) => mensagemDeErro(erro, 'salvar a medição')

  // Returns the id because setId takes effect only on the next render, and a caller such as fechar
  // needs it immediately. Other actions use this rather than salvar, so no extra saved message
  // appears.
  async function gravar(): Promise<string> {
    const gravada = await gravarMedicao(medicao, salvo)
    setId(gravada)
    marcarSalvo()
    return gravada
  }

  async function apurar() {
    const feita = await apurarNoServidor(medicao)
    // Works on the draft as it is when the answer arrives, not as it was when sent. The contract
    // is certain to exist, since acao stops on its missing-contract error.
    mudar(atual =>
      comOsTurnosContados(comOEfetivoDosPostos(atual, dados.postos), contrato!, feita.comparacao, feita.contadoEm),
    )
    setApuracao(feita)
    // Any warning turns the toast into an error, even though the count has already been applied.
    notificar(feita.mensagem, feita.avisos.length ? 'error' : 'success')
  }

  async function fechar() {
    if (!medicao.postos.length) throw new Error(CLIENTE_SEM_POSTO)
    // Calculated before asking and saving, so a refusal here leaves nothing written.
    const { faturaPronta, ...fechada } = fechamentoDaMedicao(medicao, contexto!, agoraEmISO())
    // The absences are read from the server only when confirmacaoSemValor has no question, so at
    // most one question is asked. Declining it ends without saving.
    const pergunta =
      confirmacaoSemValor(cobertura) ?? confirmacaoDasFaltas(await lerFaltasDaMedicao(medicao), cobertura)
    if (pergunta && !(await pedirConfirmacao(pergunta))) return
    const medicaoId = await gravar()
    // A measurement never saved before has no id until gravar returns, so medicaoId enters the
    // ready invoice only at this point.
    await fecharMedicao(medicaoId, form, { ...fechada, faturaPronta: { ...faturaPronta, medicaoId } })
    notificar('Medição fechada — os valores ficaram congelados.')
  }

  async function faturar() {
    const { competencia, clienteId, clienteNome } = medicao
    // The month's billing lock is consulted before the issue starts; a motivo ends the action with
    // a toast.
    const { motivo } = podeMexerNoFaturamento({ acao: 'emitir', competencia, cfgFat: controles.cfgFat, cfgDp: null })
    if (motivo) return notificar(motivo, 'error')
    const descricao = `${clienteNome || 'Cliente'} — medição de ${competencia}`
    await emitir(
      { tipo: 'medicao', medicaoId: id },
      { valorCentavos: cobertura.liquidoCentavos, competencia, clienteId, empresaId: contrato?.empresaId, descricao },
    )
  }

  async function pedirAtesto() {
    // Saving is handed over as a step and happens only for an open measurement with unsaved
    // changes, so the client is not sent an outdated draft.
    const { aviso, saiu } = await enviarParaAtesto(ambiente, id, async () => {
      if (aberta && alterado) await gravar()
    })
    notificar(aviso, saiu ? 'success' : 'error')
  }

  return {
    medicao,
    aberta,
    contrato,
    cobertura,
    apuracao,
    fazendo,
    montar,
    repetida,
    erros,
    janelaDaTriagem,
    alterado: aberta && alterado,
    foraDoContrato: contrato && avisoDoMesForaDoContrato(medicao, contrato),
    faltaAosPostos: aberta && contrato && avisoDoQueFaltaAosPostos(medicao, contrato),
    postosPorMedir: aberta && contrato && avisoDosPostosPorMedir(medicao, contrato, dados.postos),
    contratoMudou: contrato && avisoDoContratoQueMudou(medicao, contrato),
    usarOContratoDeAgora,
    contarDeNovo,
    fatura,
    vencimento: contexto && fatura.corpo && vencimentoSeSairHoje(fatura.corpo, medicao, contexto),
    avisaDaRegra: !!contexto && cabeOAvisoDaRegra(medicao, contexto),
    // Starts from the form of the current render, so fields that change together belong in one
    // call.
    mudar: (campos: Partial<Rascunho>) => mudar({ ...form, ...campos }),
    mudarPosto: (i: number, campos: Partial<PostoMedido>) => {
      // Typing the covered shifts counts as a new count and stamps the current time; for other
      // fields this is false, and spreading false adds nothing.
      const contou = 'turnosCobertos' in campos && { contadoEm: agoraEmISO() }
      const posto = { ...form.postos[i]!, ...campos, ...contou }
      // A typed price goes through comOPrecoEscrito with the contract and month; without a
      // contract, the plain value is kept.
      const escreveuOPreco = 'valorMensalCentavos' in campos && contrato
      const mudado = escreveuOPreco ? comOPrecoEscrito(posto, contrato, medicao.competencia) : posto
      mudar({ ...form, postos: form.postos.with(i, mudado) })
    },
    apurar: acao('apurar', erro => mensagemDeErro(erro, 'apurar a medição'), apurar),
    salvar: acao('salvar', aoSalvar, () => gravar().then(() => notificar('Medição salva.'))),
    fechar: acao('fechar', aoSalvar, fechar),
    reabrir: acao('reabrir', aoSalvar, () =>
      reabrirMedicao(medicao).then(() => notificar('Medição reaberta — corrija-a e feche de novo.')),
    ),
    faturar: acao('faturar', () => 'Não consegui gerar a fatura.', faturar),
    pedirAtesto: acao('atesto', () => 'Não consegui gerar o link.', pedirAtesto),
  }
}

/**
 * Derived from what the hook returns, so a field added there reaches the sections without a second
 * declaration.
 */
export type PropsDaSecao = { edicao: ReturnType<typeof useEdicaoDaMedicao> }
