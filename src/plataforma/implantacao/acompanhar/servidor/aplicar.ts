/*
 * Carries the answers of the checked areas into the client's records and notes, for each alvo,
 * what happened to each field. aplicarRespostas goes round the questions while obra.registros,
 * which maps an answered item to its record, keeps growing; aplicarPergunta sends each question to
 * the invitation, the filling of known records or the creation of new ones. A record and its note
 * are written in the same transaction, and that note tells the next run what has already entered.
 * Refusals and missing records become notes in 'espera', which are tried again.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa } from '@/cadastro/tipos'
import { abrirPedido } from '@/contador/pedidos/servidor/abrirPedido'
import { type AcessoDoContador, VINCULOS } from '@/contador/tipos'
import { ENTRADAS_DIRETAS } from '@/contador/trava/camposDoRegistro'
import { hoje } from '@/data/calendario/fuso'
import { camposChave } from '@/data/chaves/catalogo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { semIndefinidos } from '@/data/gravacao/dados'
import { reservarChaves } from '@/data/servidor/reservarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { nomeDoTipo } from '@/sessao/permissoes/colecoes'
import {
  APLICACOES_DA_IMPLANTACAO,
  type AplicacaoDaImplantacao,
  type ItemAplicado,
  type ResumoDaImplantacao,
} from '../../colecoes'
import { perguntasDaImplantacao } from '../../questionario'
import {
  type Alvo,
  alvosDaResposta,
  type Comparado,
  compararComORegistro,
  dadosDoAlvo,
  itensCitados,
  nomeDoAlvo,
  situacaoAoComparar,
} from '../alvos'
import { CADASTROS, comOHistorico } from '../cadastros'
import { type Campos, comCampos } from '../comparar'
import { CADASTRO_INTEIRO } from '../etapas'
import { valorParaMostrar } from '../valorParaMostrar'
import {
  abrirObra,
  cadastroApagado,
  cadastroRepetido,
  caminhoDaAplicacao,
  caminhoNoCliente,
  ehRepetido,
  lembrarRegistro,
  type Obra,
} from './obra'

type Guardada = Omit<AplicacaoDaImplantacao, 'id'>

/**
 * An alvo with a record of its own is labelled by type and name. The others take the question
 * title, followed by the first cited item and the alvo's name, joined by " · "; empty parts drop
 * out, so the title may stand alone.
 */
function rotuloDoAlvo({ nomes }: Obra, alvo: Alvo): string {
  const { pergunta, destino } = alvo
  if (destino.registro === 'doItem') return `${comInicialMaiuscula(nomeDoTipo(destino.colecao))} ${nomeDoAlvo(alvo)}`
  const partes = [nomes.get(itensCitados(alvo)[0] ?? ''), nomeDoAlvo(alvo)].filter(Boolean)
  return [pergunta.titulo, partes.join(' · ')].filter(Boolean).join(': ')
}

const comoGuardar = (
  obra: Obra,
  alvo: Alvo,
  registroId: string,
  resto: Pick<Guardada, 'itens' | 'situacao' | 'motivo'>,
): Guardada => ({
  orgId: obra.orgId,
  setor: alvo.pergunta.setor,
  perguntaId: alvo.pergunta.id,
  item: alvo.item,
  colecao: alvo.destino.colecao,
  registroId,
  rotulo: rotuloDoAlvo(obra, alvo),
  ...resto,
})

/** Um cadastro no sistema do cliente; sem o registro, ainda por criar. */
export interface CadastroNoCliente<R extends Campos | null = Campos> {
  colecao: string
  id: string
  registro: R
}

/**
 * Grava o registro, com o histórico que a sala dele guarda e a entrada na trilha do cliente. A empresa responde como sempre foi:
 * os meses de antes contam-se do mesmo modo.
 */
export function gravarRegistro(
  t: Transacao,
  { ator, em, orgId }: Obra,
  { colecao, id, registro }: CadastroNoCliente<Campos | null>,
  mudancas: Campos,
): void {
  // With nothing to change, neither the dates nor the trail are touched, so repeating the run
  // leaves no marks.
  if (!Object.keys(mudancas).length) return
  const autor = { por: ator.uid, porNome: ator.nome, em }
  let todas: Campos
  try {
    todas = comOHistorico(colecao, registro ?? {}, mudancas, autor, hoje())
  } catch (erro) {
    // A plain Error would fail the instanceof test in ouEsperar and stop the whole run.
    throw recusa((erro as Error).message)
  }
  const depois = comCampos(registro ?? {}, todas)
  const caminho = caminhoNoCliente({ orgId }, colecao, id)
  // An existing record gets only the changed fields, history included; a new one is written whole.
  // The same test on registro picks 'alteracao' or 'criacao' for the trail.
  if (registro) t.atualizar(caminho, { ...todas, atualizadoEm: new Date(), valeDesde: SEMPRE })
  else t.gravar(caminho, { ...depois, criadoEm: new Date(), atualizadoEm: new Date() })
  anotarNaTrilha(t, ator, { acao: registro ? 'alteracao' : 'criacao', colecao, docId: id, antes: registro, depois })
}

/** O contador recebe a resposta como sugestão: o campo é dele. */
export function pedirAoContador(
  t: Transacao,
  obra: Obra,
  alvo: Alvo,
  empresa: Campos,
  { campo, novo }: Comparado,
): void {
  const entrada = ENTRADAS_DIRETAS.find(uma => uma.alcance === 'empresas' && uma.campo === campo)
  if (!entrada) return
  // The accountant should read the label of the chosen option; a value that matches no option is
  // formatted by valorParaMostrar.
  const opcao = alvo.pergunta.campos.flatMap(({ opcoes = [] }) => opcoes).find(({ valor }) => valor === novo)
  abrirPedido(t, obra.ator, empresa as unknown as Empresa, {
    chave: entrada.chave,
    rotulo: entrada.rotulo,
    tela: entrada.tela,
    valorSugerido: opcao?.rotulo ?? valorParaMostrar(novo, campo),
    motivo: 'Foi o que a empresa respondeu na implantação do sistema.',
  })
}

const JA_E_DE_OUTRO = 'Este CNPJ ou CPF já é de outro cadastro.'

async function julgar(
  t: Transacao,
  obra: Obra,
  alvo: Alvo,
  registro: Campos & { id: string },
  comparado: Comparado,
): Promise<ItemAplicado> {
  const { colecao } = alvo.destino
  const { campo, rotulo, novo, noSistema, entra } = comparado
  const item = { campo, rotulo, novo, noSistema, ...(entra && { entra }) }
  const situacao = situacaoAoComparar(comparado)
  // The order of these tests matters. An equal value leaves first, so the accountant is not asked
  // for what is already there; his fields leave next, before anything is written; and the key is
  // reserved last, only for a value that is really going into the record.
  if (situacao === 'igual') return { ...item, situacao }
  if (obra.doContador(colecao, registro.id).has(campo)) {
    pedirAoContador(t, obra, alvo, registro, comparado)
    return { ...item, situacao: 'do-contador' }
  }
  if (situacao === 'aguardando') return { ...item, situacao }
  const ehChave = camposChave(colecao).some(chave => chave.campo === campo)
  // reservarChaves answers with the owner when the key is taken. Then only this field is held
  // back, and the other fields of the record still enter.
  if (ehChave && (await reservarChaves(t, obra.orgId, { colecao, id: registro.id, dados: { [campo]: novo } })))
    return { ...item, situacao: 'documento-repetido', motivo: JA_E_DE_OUTRO }
  return { ...item, situacao, antesDaImplantacao: null }
}

/** Leva ao registro, de uma vez só, tudo o que estas respostas dizem dele. */
async function preencher(
  t: Transacao,
  obra: Obra,
  id: string,
  guardado: Campos | null,
  alvos: readonly Alvo[],
): Promise<void> {
  const { colecao } = alvos[0]!.destino
  // registro moves on with each accepted field while guardado stays as it was read. If two alvos
  // answer the same field, the second is compared with the value the first has just put there.
  // mudancas gathers everything for one single write at the end.
  let registro: Campos = guardado ?? {}
  let mudancas: Campos = {}
  for (const alvo of alvos) {
    const itens: ItemAplicado[] = []
    if (alvo.destino.registro === 'doItem')
      itens.push({ campo: CADASTRO_INTEIRO, rotulo: 'Cadastro', novo: { nome: nomeDoAlvo(alvo) }, situacao: 'igual' })
    for (const comparado of compararComORegistro(alvo, obra, registro)) {
      const item = await julgar(t, obra, alvo, { ...registro, id }, comparado)
      itens.push(item)
      // Any other situation is only noted in the aplicação and leaves the record alone.
      if (item.situacao !== 'aplicada') continue
      const doCampo = { ...comparado.lugar.por(registro, comparado.novo), ...comparado.comEle }
      mudancas = { ...mudancas, ...doCampo }
      registro = comCampos(registro, doCampo)
    }
    t.gravar(caminhoDaAplicacao(obra, alvo), comoGuardar(obra, alvo, id, { itens }))
  }
  // Passing guardado, and not the advanced registro, gives the trail the true state before the
  // change, and a null here means the record is being created.
  gravarRegistro(t, obra, { colecao, id, registro: guardado }, mudancas)
}

/** Cria o registro; se o documento dele já é de outro, responde o id do outro. */
export async function criarRegistro(t: Transacao, obra: Obra, alvo: Alvo): Promise<{ id: string } | { dono: string }> {
  const { colecao } = alvo.destino
  const { id: idDoCadastro, completar } = CADASTROS[colecao]!
  const dados = dadosDoAlvo(alvo, obra)
  const dp = await t.ler<Partial<ParametrosDoDp>>(caminhoNoCliente(obra, 'config', 'dp'))
  // The client's own parameters override the defaults; without a stored document the defaults
  // stand.
  const { cargos } = { ...PARAMETROS_DO_DP_PADRAO, ...dp }
  const completo = semIndefinidos(completar(dados, { cargos, hoje: hoje(), em: obra.em }))
  const id = idDoCadastro?.(dados) ?? novoId()
  // The keys are reserved before the record is created. If one already has an owner, the function
  // returns without creating anything, and the caller goes on with the owner's record.
  const dono = await reservarChaves(t, obra.orgId, { colecao, id, dados: completo })
  if (dono) return { dono }
  t.criar(caminhoNoCliente(obra, colecao, id), { ...completo, criadoEm: new Date(), atualizadoEm: new Date() })
  anotarNaTrilha(t, obra.ator, { acao: 'criacao', colecao, docId: id, antes: null, depois: completo })
  return { id }
}

const cadastroInteiro = (alvo: Alvo, item: Pick<ItemAplicado, 'situacao' | 'motivo'>): ItemAplicado => ({
  campo: CADASTRO_INTEIRO,
  rotulo: 'Cadastro',
  novo: { nome: nomeDoAlvo(alvo) },
  ...item,
})

/**
 * A note in 'espera' does not count as entered, so the next run tries that alvo again.
 */
const jaEntrou = (guardada: AplicacaoDaImplantacao | null): guardada is AplicacaoDaImplantacao =>
  guardada !== null && guardada.situacao !== 'espera'

const FOI_APAGADO = 'O cadastro foi apagado no sistema depois da implantação.'

/** O cadastro que tinha este CNPJ ou CPF pode ter sido corrigido: só este campo se julga de novo. */
async function julgarCampoRepetido(
  t: Transacao,
  obra: Obra,
  alvo: Alvo,
  { itens, registroId: id }: AplicacaoDaImplantacao,
  registro: Campos,
): Promise<void> {
  const repetido = itens.find(ehRepetido)
  if (!repetido) return
  const comparado = compararComORegistro(alvo, obra, registro).find(({ campo }) => campo === repetido.campo)
  const julgado = comparado && (await julgar(t, obra, alvo, { ...registro, id }, comparado))
  if (comparado && julgado?.situacao === 'aplicada') {
    const { lugar, novo, comEle } = comparado
    const { colecao } = alvo.destino
    gravarRegistro(t, obra, { colecao, id, registro }, { ...lugar.por(registro, novo), ...comEle })
  }
  // Only the repeated item is replaced, by its new judgement. If the answer no longer yields that
  // field, julgado is undefined and the item disappears from the list.
  t.atualizar(caminhoDaAplicacao(obra, alvo), {
    itens: itens.flatMap(item => (item === repetido ? (julgado ?? []) : item)),
  })
}

/**
 * Returns the id of the record that stands for the item, or an empty string when that record was
 * deleted. A record found by achar and one found through a reserved key follow the same path: both
 * are a dono to be filled, not created.
 */
async function aplicarItem(t: Transacao, obra: Obra, alvo: Alvo, achado: string | undefined): Promise<string> {
  const { colecao } = alvo.destino
  const caminho = caminhoDaAplicacao(obra, alvo)
  const guardada = await t.ler<AplicacaoDaImplantacao>(caminho)
  if (jaEntrou(guardada)) {
    const { registroId } = guardada
    if (cadastroApagado(guardada)) return ''
    const registro = await t.ler<Campos>(caminhoNoCliente(obra, colecao, registroId))
    // A record deleted after entering is not created again; the note changes to 'apagado' and
    // later runs leave by the test above.
    if (!registro) {
      t.atualizar(caminho, { itens: [cadastroInteiro(alvo, { situacao: 'apagado', motivo: FOI_APAGADO })] })
      return ''
    }
    // An item that was a repetition of another record as a whole goes on below and is applied
    // afresh; otherwise at most one repeated field is judged again.
    if (!cadastroRepetido(guardada)) {
      await julgarCampoRepetido(t, obra, alvo, guardada, registro)
      return registroId
    }
  }
  const criado = achado ? { dono: achado } : await criarRegistro(t, obra, alvo)
  if ('id' in criado) {
    const itens = [cadastroInteiro(alvo, { situacao: 'aplicada' })]
    t.gravar(caminho, comoGuardar(obra, alvo, criado.id, { itens }))
    return criado.id
  }
  const { dono } = criado
  const outro = obra.donos.get(`${colecao}/${dono}`)
  // Two answered items point to the same record. The second does not overwrite what the first
  // filled in, but its id is still returned, so whoever cites it reaches the shared record.
  if (outro && outro !== alvo.item) {
    const motivo = `É o mesmo cadastro de "${obra.nomes.get(outro)}", que também foi respondido.`
    const itens = [cadastroInteiro(alvo, { situacao: 'documento-repetido', motivo })]
    t.gravar(caminho, comoGuardar(obra, alvo, dono, { itens }))
    return dono
  }
  await preencher(t, obra, dono, await t.ler<Campos>(caminhoNoCliente(obra, colecao, dono)), [alvo])
  return dono
}

/** Mandar um convite é um ato fora do sistema: espera sempre por quem decide. */
async function compararConvite(obra: Obra, alvo: Alvo): Promise<void> {
  const caminho = caminhoDaAplicacao(obra, alvo)
  await obra.banco.transacao(async t => {
    if (jaEntrou(await t.ler<AplicacaoDaImplantacao>(caminho))) return
    const { nome, email } = alvo.valores
    const dele = await t.buscar<AcessoDoContador>(`orgs/${obra.orgId}/${VINCULOS}`, {
      filtros: [['email', '==', email]],
    })
    // A revoked access does not count, so an e-mail with only revoked ones waits for a decision
    // again. No invitation is sent here.
    const tem = dele.some(({ situacao }) => situacao !== 'REVOGADO')
    const item: ItemAplicado = {
      campo: CADASTRO_INTEIRO,
      rotulo: 'Convite do contador',
      novo: `${nome} (${email})`,
      situacao: tem ? 'igual' : 'aguardando',
    }
    t.gravar(caminho, comoGuardar(obra, alvo, '', { itens: [item] }))
  })
}

/** O registro que outro cadastro tem de criar primeiro não nasce pela metade aqui. */
const NASCEM_AQUI = new Set(['config', 'contatos_dos_clientes'])

/**
 * The record is 'dp' itself, the one chosen in a field of the answer, or the one of the alvo's own
 * item. The last two are looked up in obra.registros, which is why the alvos must have passed
 * oQueFalta first.
 */
function registroDoAlvo(obra: Obra, { destino, item, valores }: Alvo): string {
  if (destino.registro === 'dp') return 'dp'
  const citado = typeof destino.registro === 'object' ? String(valores[destino.registro.escolhidoEm]) : item
  return obra.registros.get(citado) ?? ''
}

async function preencherJuntos(obra: Obra, id: string, alvos: readonly Alvo[]): Promise<void> {
  const { colecao } = alvos[0]!.destino
  await obra.banco.transacao(async t => {
    const guardadas = await Promise.all(
      alvos.map(alvo => t.ler<AplicacaoDaImplantacao>(caminhoDaAplicacao(obra, alvo))),
    )
    // Alvos that already entered are left out, so a later correction made by the client is not
    // overwritten by the old answer.
    const porFazer = alvos.filter((_, i) => !jaEntrou(guardadas[i] ?? null))
    if (!porFazer.length) return
    const registro = await t.ler<Campos>(caminhoNoCliente(obra, colecao, id))
    if (!registro && !NASCEM_AQUI.has(colecao)) throw recusa(FOI_APAGADO)
    await preencher(t, obra, id, registro, porFazer)
  })
}

async function esperar(obra: Obra, alvos: readonly Alvo[], motivo: string): Promise<void> {
  await obra.banco.transacao(async t => {
    for (const alvo of alvos) {
      const caminho = caminhoDaAplicacao(obra, alvo)
      const guardada = await t.ler<AplicacaoDaImplantacao>(caminho)
      // What has already entered keeps its note. A whole-record repetition is the exception: it
      // goes back to waiting.
      if (jaEntrou(guardada) && !cadastroRepetido(guardada)) continue
      t.gravar(caminho, comoGuardar(obra, alvo, '', { itens: [], situacao: 'espera', motivo }))
    }
  })
}

/** O que uma sala recusa fica dito na ficha, e não para o resto. */
async function ouEsperar(obra: Obra, alvos: readonly Alvo[], fazer: () => Promise<void>): Promise<void> {
  try {
    await fazer()
  } catch (erro) {
    // Only these two codes are a refusal to be noted; any other error goes up and interrupts the
    // run. The note needs a transaction of its own because the refused one was not completed.
    if (!(erro instanceof ErroDaNuvem) || !['failed-precondition', 'permission-denied'].includes(erro.code)) throw erro
    await esperar(obra, alvos, erro.message)
  }
}

async function aplicarPergunta(obra: Obra, alvos: readonly Alvo[]): Promise<void> {
  const [primeiro] = alvos
  if (!primeiro) return
  const { registro, colecao } = primeiro.destino
  if (registro === 'convite') return compararConvite(obra, primeiro)
  if (registro !== 'doItem') {
    // Alvos of the same record go together, so one refusal makes all of them wait.
    for (const [id, juntos] of agruparPor(alvos, alvo => registroDoAlvo(obra, alvo)))
      await ouEsperar(obra, juntos, () => preencherJuntos(obra, id, juntos))
    return
  }
  const guardados = await obra.guardados(colecao)
  for (const alvo of alvos)
    await ouEsperar(obra, [alvo], async () => {
      const dados = dadosDoAlvo(alvo, obra)
      const achado = CADASTROS[colecao]!.achar(dados, guardados)
      const id = await obra.banco.transacao(t => aplicarItem(t, obra, alvo, achado?.id))
      if (!id) return
      lembrarRegistro(obra, alvo, id)
      // The list was read once for the whole question. Without this addition, a later item with
      // the same data would not find the record just created.
      if (!guardados.some(guardado => guardado.id === id)) guardados.push({ ...dados, id })
    })
}

const oQueFalta = ({ registros, nomes }: Obra, alvo: Alvo): string | null => {
  // Only the first missing item is reported; the reason is worked out again in each run.
  const falta = itensCitados(alvo).find(item => !registros.has(item))
  if (falta === undefined) return null
  const nome = nomes.get(falta)
  return nome ? `Espera "${nome}" entrar no sistema.` : 'Cita um cadastro que saiu das respostas.'
}

/** O que já não se responde sai da lista; o cadastro que ainda se responde pode passar a ser outro, e quem o cita espera. */
async function voltarAosRepetidos(obra: Obra, alvos: readonly Alvo[]): Promise<void> {
  const respondidos = new Set(alvos.map(alvo => caminhoDaAplicacao(obra, alvo)))
  for (const aplicacao of obra.repetidas) {
    // The item loses its record for now, so those who cite it wait until aplicarItem decides again
    // which record it is.
    if (cadastroRepetido(aplicacao)) obra.registros.delete(aplicacao.item)
    const caminho = `${APLICACOES_DA_IMPLANTACAO}/${aplicacao.id}`
    // What is still answered is judged again later by the normal path. From the others only the
    // repeated items are removed, and the note is deleted when nothing is left in it.
    if (respondidos.has(caminho)) continue
    const itens = aplicacao.itens.filter(item => !ehRepetido(item))
    await (itens.length ? obra.banco.atualizar(caminho, { itens }) : obra.banco.apagar(caminho))
  }
}

/**
 * Leva ao sistema do cliente as respostas das áreas já conferidas. Pode ser repetida: o que já entrou fica como está, e o
 * que esperava por outro cadastro, ou era igual a outro, entra agora.
 */
export async function aplicarRespostas(
  contexto: Contexto,
  { orgId, setores }: Pick<ResumoDaImplantacao, 'orgId' | 'setores'>,
): Promise<void> {
  const obra = await abrirObra(contexto, orgId)
  let porAplicar = perguntasDaImplantacao
    .filter(({ setor }) => setores?.[setor]?.conferidoEm)
    .map(pergunta => {
      const resposta = obra.respostas.get(pergunta.id)
      // O que se escreveu antes de dizer "ainda não sei" é um rascunho: a equipe o lê na ficha, e não entra sozinho.
      return alvosDaResposta(pergunta, resposta?.naoSei ? null : resposta?.valor)
    })
  // This must come before the rounds, since it takes entries out of obra.registros, whose size
  // decides when they end.
  await voltarAosRepetidos(obra, porAplicar.flat())
  // Uma pergunta pode citar a lista de outra que vem depois dela.
  for (let antes = -1; antes !== obra.registros.size; ) {
    // Say question A cites the list of B, which comes later. In round one A waits and B creates 2
    // records, so the size goes from 0 to 2; in round two A enters and the size stays at 2, which
    // ends the loop. The initial -1 guarantees the first round.
    antes = obra.registros.size
    const esperam: Alvo[][] = []
    for (const alvos of porAplicar) {
      const prontos = alvos.filter(alvo => !oQueFalta(obra, alvo))
      await aplicarPergunta(obra, prontos)
      esperam.push(alvos.filter(alvo => !prontos.includes(alvo)))
    }
    porAplicar = esperam
  }
  // What is left cites something that no round produced, and is noted with the reason for the next
  // run.
  for (const alvo of porAplicar.flat()) await esperar(obra, [alvo], oQueFalta(obra, alvo) ?? '')
}
