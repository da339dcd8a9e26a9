/*
 * Takes a company's month through the EFD-Reinf: turns its notes into queued events, releases
 * them, collects the answers and closes the month. Changes to the records are made inside naMesa,
 * where the current state is read and checked before the first write; the queue runs only after
 * that block ends. Preparing and closing share one reading of the month, which joins this
 * establishment's live events, those of the others with the same CNPJ root and the plan of what is
 * left to declare. Prepared events wait until someone releases them, while the closing is queued
 * already released.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { type AmbienteDoEsocial, textosDoAmbiente } from '@/cadastro/esocial/ambiente'
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { certificadoParaUsar } from '@/data/servidor/governo/certificado'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { limparDocumento, raizDaInscricao } from '@/data/texto/documento'
import { type MesaDoEsocial, naMesa } from '../../eventos/servidor/mesa'
import type { AmbienteDoEvento } from '../../tipos'
import { estaVivo } from '../conferencia'
import { AVISO_DO_ENVIO_A_RECEITA, declaraAReceita, ligaOEnvioAReceita } from '../direitos'
import { pendenciasDoPerfilDaReinf } from '../fonte'
import { COLECOES_DA_REINF, type EventoReinf, type ProblemaDaReinf, SEM_MES } from '../tipos'
import { rodarAFilaDaReinf } from './filaDaReinf'
import { lerPrevia } from './lerPrevia'
import { ambienteDaReinf, caminhoNaReinf, eventosDaReinf, eventosEmAberto, mudarEventoDaReinf } from './mesa'
import {
  type Declaracao,
  declaracaoDoFechamento,
  eventoDaDeclaracao,
  planoDoMes,
  podeEstarNaReceita,
} from './planoDoMes'

/**
 * A refusal the user can act on: problemas lists what to solve, item by item. Lack of permission
 * is raised as ErroDaNuvem instead.
 */
export class RecusaDaReinf extends Error {
  constructor(
    motivo: string,
    readonly problemas: ProblemaDaReinf[] = [],
  ) {
    super(motivo)
  }
}

type Destino = { empresa: Empresa; ambiente: AmbienteDoEvento }

const nomeDoEvento = ({ tipo, tomadorNome }: Declaracao['campos']) => (tomadorNome ? `${tipo} (${tomadorNome})` : tipo)

function anotar(mesa: MesaDoEsocial, empresaId: string, texto: string): void {
  anotarAcaoNaTrilha(mesa.t, mesa.ator!, { colecao: 'empresas', docId: empresaId, resumo: `EFD-Reinf: ${texto}` })
}

async function destinoLigado(mesa: MesaDoEsocial, empresaId: string): Promise<Destino> {
  const empresa = await mesa.empresa(empresaId)
  const ambiente = await ambienteDaReinf(mesa, empresaId)
  if (ambiente !== 'desligado') return { empresa, ambiente }
  throw new RecusaDaReinf(`A EFD-Reinf de ${empresa.nome} está desligada. Escolha para onde ela vai, em "Ambiente".`)
}

/**
 * Sending in production needs the right to declare, checked first. Outside the "falso" environment
 * the company also needs a usable certificate, so certificadoParaUsar is called just to let it
 * fail before anything is queued; its result isn't kept.
 */
async function conferirQuePodeEnviar(contexto: Contexto, { empresa, ambiente }: Destino): Promise<void> {
  if (ambiente === 'producao' && !declaraAReceita(contexto.ator))
    throw new ErroDaNuvem('permission-denied', AVISO_DO_ENVIO_A_RECEITA)
  if (ambiente !== 'falso') await certificadoParaUsar(contexto, contexto.ator.orgId, empresa)
}

function exigirPerfil(...[empresa, baseLegal]: Parameters<typeof pendenciasDoPerfilDaReinf>): void {
  const faltas = pendenciasDoPerfilDaReinf(empresa, baseLegal)
  if (faltas.length) throw new RecusaDaReinf('O perfil da EFD-Reinf da empresa está incompleto.', faltas)
}

/** O cadastro e o fechamento são do CNPJ inteiro: os outros estabelecimentos dele que vão por aqui, ao mesmo lugar. */
async function lerIrmas(mesa: MesaDoEsocial, { empresa, ambiente }: Destino, perApur: Mes, baseLegal: BaseParaCalculo) {
  // Sister establishments share this root but have a different full CNPJ. Comparing the cleaned
  // number, not the id, also leaves out a second record with the same CNPJ.
  const raiz = raizDaInscricao(1, empresa.cnpj)
  const irmas: { id: string; nome: string; vivos: EventoReinf[]; falta: boolean }[] = []
  for (const irma of await mesa.buscar<Empresa>('empresas')) {
    const outra = limparDocumento(irma.cnpj) !== limparDocumento(empresa.cnpj)
    // The environment is read last, so it is looked up only for companies that already share the
    // root.
    if (!outra || raizDaInscricao(1, irma.cnpj) !== raiz || (await ambienteDaReinf(mesa, irma.id)) !== ambiente)
      continue
    const eventos = await eventosDaReinf(
      mesa,
      irma.id,
      ['perApur', 'in', [perApur, SEM_MES]],
      ['ambiente', '==', ambiente],
      ['contribuinte', '==', raiz],
    )
    const vivos = eventos.filter(estaVivo)
    const previa = await lerPrevia(mesa.banco, mesa.orgId, irma, perApur, baseLegal)
    // The sister's plan is computed only to see whether notes are still undeclared; nothing from
    // it is queued.
    const { novas } = planoDoMes(irma, previa, eventos, baseLegal)
    // With no start month, '9999' sorts after any real month, so that sister isn't expected to
    // file here.
    const escritura = perApur >= (irma.reinf?.inicio || '9999')
    // A sister holds the closing back while one of its live events isn't accepted, or while it
    // files here and has notes to declare. If it starts in 2024-06, its undeclared notes of
    // 2024-03 don't count, but a live event from it still does.
    const falta =
      vivos.some(({ situacao }) => situacao !== 'aceito') ||
      (escritura && novas.some(({ campos }) => campos.tipo === 'R-2020'))
    irmas.push({ id: irma.id, nome: irma.nome, vivos, falta })
  }
  return irmas
}

async function abrirOMes(mesa: MesaDoEsocial, empresaId: string, perApur: Mes) {
  const destino = await destinoLigado(mesa, empresaId)
  const { empresa, ambiente } = destino
  const baseLegal = await baseDoAmbiente(mesa.banco, mesa.orgId)
  // The profile is checked as dated to the first day of the month, so a past month isn't judged by
  // today's registration.
  exigirPerfil(naData(empresa, `${perApur}-01`), baseLegal)
  const inicio = empresa.reinf?.inicio ?? ''
  // Months are 'YYYY-MM' texts, so comparing them as strings follows the calendar. An empty start
  // blocks nothing here.
  if (perApur < inicio) throw new RecusaDaReinf(`A empresa só escritura a Reinf por aqui a partir de ${mesBr(inicio)}.`)
  // The current month is accepted; only later ones are refused.
  if (perApur > hoje().slice(0, 7)) throw new RecusaDaReinf(`O mês ${mesBr(perApur)} ainda não começou.`)
  const eventos = await eventosDaReinf(
    mesa,
    empresaId,
    ['perApur', 'in', [perApur, SEM_MES]],
    ['ambiente', '==', ambiente],
    ['contribuinte', '==', raizDaInscricao(1, empresa.cnpj)],
  )
  const previa = await lerPrevia(mesa.banco, mesa.orgId, empresa, perApur, baseLegal)
  const vivos = eventos.filter(estaVivo)
  const irmas = await lerIrmas(mesa, destino, perApur, baseLegal)
  const delas = irmas.flatMap(irma => irma.vivos)
  // The closing may have been asked for by a sister, since there is one per CNPJ, so both lists
  // are searched.
  const fechamento = [...vivos, ...delas].find(({ tipo }) => tipo === 'R-2099')
  const plano = planoDoMes(empresa, previa, eventos, baseLegal)
  // The R-1000 also covers the whole CNPJ. If only a sister has a live one, a new one is dropped
  // from this plan; a company with its own keeps it, so that changes can still go.
  const temCadastro = !vivos.some(({ tipo }) => tipo === 'R-1000') && delas.some(({ tipo }) => tipo === 'R-1000')
  if (temCadastro) plano.novas = plano.novas.filter(({ campos }) => campos.tipo !== 'R-1000')
  return { destino, vivos, irmas, fechamento, plano }
}

/**
 * The event and its XML are stored apart under the same id, and both must be created together.
 * Fields in mais are spread last and win over those of the declaration, which is how the closing
 * enters already released.
 */
async function porNaFila(mesa: MesaDoEsocial, destino: Destino, declaracao: Declaracao, mais: Partial<EventoReinf>) {
  const sequencia = await mesa.t.proximoNumero(caminhoNaReinf(mesa, 'sequencias', 'eventos'))
  const { evento, xml } = eventoDaDeclaracao(declaracao, destino, agoraEmISO(), sequencia)
  const { id, ...dados } = evento
  mesa.t.criar(caminhoNaReinf(mesa, 'eventos', id), { ...dados, ...mais })
  mesa.t.criar(caminhoNaReinf(mesa, 'xml', id), { xml })
}

/**
 * Names the button that moves each event on: "Reenviar" for atencao, "Enviar" for na_fila,
 * "Consultar" for the other states.
 */
const esperarPor = (eventos: readonly EventoReinf[]): ProblemaDaReinf[] =>
  eventos.map(evento => ({
    texto: `${nomeDoEvento(evento)} ainda não tem resposta da Receita.`,
    comoResolver: `Toque em "${{ atencao: 'Reenviar', na_fila: 'Enviar' }[evento.situacao as string] ?? 'Consultar'}".`,
  }))

/**
 * Setting proximaVezEm to now is what makes an event due; clearing the motive removes the note
 * left when it was prepared.
 */
const liberado = () => ({ situacao: 'na_fila', proximaVezEm: agoraEmISO(), motivo: null }) as const

export const preparar = (contexto: Contexto, empresaId: string, perApur: Mes) =>
  naMesa(contexto, async mesa => {
    const { destino, fechamento, plano } = await abrirOMes(mesa, empresaId, perApur)
    const { novas, superados, semResposta, aExcluir } = plano
    // Changed notes clash with an existing closing. If it was accepted or may have reached the
    // Receita, the change is refused; if not, the closing is replaced along with the outdated
    // events and has to be requested again. This looks only at new R-2020 events, so a new R-1000
    // alone doesn't disturb it.
    if (fechamento && novas.some(({ campos }) => campos.tipo === 'R-2020')) {
      if (fechamento.situacao === 'aceito' || podeEstarNaReceita(fechamento))
        throw new RecusaDaReinf(
          'As notas mudaram, mas o fechamento do mês já foi à Receita. A reabertura (R-2098) ainda não é feita por este sistema — fale com o contador.',
        )
      superados.push(fechamento)
    }
    // An event on its way can't be replaced, as its fate is unknown. This check comes before the
    // writes below.
    if (semResposta.length)
      throw new RecusaDaReinf(
        'Os dados mudaram com um envio a caminho: espere a resposta dele.',
        esperarPor(semResposta),
      )
    for (const { id } of superados)
      mudarEventoDaReinf(mesa, id, {
        situacao: 'substituido',
        motivo: 'Não foi enviado: os dados mudaram antes.',
        proximaVezEm: null,
      })
    // These events don't receive liberado(): they stay in the queue until enviar releases them.
    for (const nova of novas) await porNaFila(mesa, destino, nova, { motivo: 'Pronto: falta tocar em "Enviar".' })
    if (novas.length) anotar(mesa, empresaId, `preparou ${novas.length} evento(s) de ${mesBr(perApur)}`)
    // O que o contador excluiu antes de fechar já não está no que a Receita fechou.
    const fechados = fechamento?.totalizador?.prestados
    // With no closing total every event to exclude is reported. With one, only takers still in its
    // list are: if it lists A and the plan excludes A and B, only A is returned.
    const naReceita = aExcluir.filter(
      evento => !fechados || fechados.some(({ tomadorCnpj }) => tomadorCnpj === evento.tomadorCnpj),
    )
    // When the length is 0 the spread adds no key, so aExcluir is absent rather than an empty
    // list.
    return {
      entrou: novas.map(({ campos }) => ({ tipo: campos.tipo, tomador: campos.tomadorNome ?? '' })),
      ...(naReceita.length && { aExcluir: naReceita.map(({ tomadorNome = '' }) => tomadorNome) }),
    }
  })

export async function enviar(contexto: Contexto, empresaId: string, perApur: Mes) {
  const liberados = await naMesa(contexto, async mesa => {
    await conferirQuePodeEnviar(contexto, await destinoLigado(mesa, empresaId))
    const abertos = await eventosEmAberto(mesa, empresaId)
    // Events without a month go along with those of the chosen one; other months stay where they
    // are.
    const naFila = abertos.filter(um => um.situacao === 'na_fila' && [perApur, SEM_MES].includes(um.perApur))
    for (const { id } of naFila) mudarEventoDaReinf(mesa, id, liberado())
    if (naFila.length) anotar(mesa, empresaId, `mandou enviar ${naFila.length} evento(s) de ${mesBr(perApur)}`)
    return naFila.length
  })
  // Runs after the release is finished, so a failure in the queue doesn't undo it here. If events
  // were released but none left, the caller gets a reason instead of an error.
  const { enviados } = await mandarJa(contexto, empresaId)
  return liberados && !enviados
    ? { enviados, motivo: 'Os eventos seguem sozinhos assim que a Receita responder aos anteriores.' }
    : { enviados }
}

export async function consultar(contexto: Contexto, empresaId: string) {
  const { aceitos, recusados, falha } = await rodarAFilaDaReinf(contexto, contexto.ator.orgId, empresaId, true)
  // A failure is raised only when no answer came. With 3 accepted and then a failure, the caller
  // gets the 3.
  if (falha && !aceitos && !recusados) throw new RecusaDaReinf(falha)
  return { aceitos, recusados }
}

async function mandarJa(contexto: Contexto, empresaId: string) {
  const { enviados, falha } = await rodarAFilaDaReinf(contexto, contexto.ator.orgId, empresaId)
  if (falha && !enviados) throw new RecusaDaReinf(falha)
  return { enviados }
}

export async function reenviar(contexto: Contexto, empresaId: string, idEvento: string) {
  await naMesa(contexto, async mesa => {
    const destino = await destinoLigado(mesa, empresaId)
    await conferirQuePodeEnviar(contexto, destino)
    const evento = await mesa.ler<EventoReinf>(COLECOES_DA_REINF.eventos, idEvento)
    // A missing event fails the first comparison, since undefined differs from the id, and so gets
    // the same refusal as one from another company or environment.
    if (evento?.empresaId !== empresaId || evento.ambiente !== destino.ambiente || evento.situacao !== 'atencao')
      throw new RecusaDaReinf('Só se reenvia um evento desta empresa, neste ambiente, que precisa de atenção.')
    // The attempts start again from zero and the old occurrences go. An event in doubt keeps its
    // signed XML, because that same document may already have arrived.
    mudarEventoDaReinf(mesa, idEvento, { ...liberado(), tentativas: 0, ocorrencias: [] })
    // O que nunca chegou é assinado de novo: o certificado pode ter sido trocado.
    if (!evento.emDuvida) mesa.t.atualizar(caminhoNaReinf(mesa, 'xml', idEvento), { assinado: null })
    anotar(mesa, empresaId, `reenviou ${nomeDoEvento(evento)}`)
  })
  return mandarJa(contexto, empresaId)
}

export async function fechar(contexto: Contexto, empresaId: string, perApur: Mes, confirmado: boolean) {
  if (!confirmado) throw new RecusaDaReinf('O fechamento do mês precisa ser confirmado.')
  await naMesa(contexto, async mesa => {
    const { destino, vivos, irmas, fechamento, plano } = await abrirOMes(mesa, empresaId, perApur)
    await conferirQuePodeEnviar(contexto, destino)
    // One live closing is enough to refuse, whatever its state, even when a sister asked for it.
    if (fechamento) {
      // A tela deste estabelecimento não mostra o que outro fechou.
      const irma = irmas.find(({ vivos }) => vivos.includes(fechamento))
      const porQuem = irma ? ` por ${irma.nome}, e é um só para todos os estabelecimentos do CNPJ` : ''
      throw new RecusaDaReinf(`O fechamento de ${mesBr(perApur)} já foi pedido${porQuem}.`)
    }
    // Gathers all the reasons before refusing, so the user sees them at once: own events without
    // acceptance, notes that differ from what was declared, and sisters still behind.
    const faltas = [
      ...esperarPor(vivos.filter(({ situacao }) => situacao !== 'aceito')),
      // Um R-1000 recusado não segura o mês: a Receita pode já ter o cadastro, mandado pelo contador.
      ...plano.novas
        .filter(({ campos }) => campos.tipo === 'R-2020')
        .map(({ campos }) => ({
          texto: `${nomeDoEvento(campos)} não está na Receita como as notas de hoje.`,
          comoResolver: 'Toque em "Preparar o mês".',
        })),
      ...irmas
        .filter(({ falta }) => falta)
        .map(({ nome }) => ({
          texto: `${nome}, do mesmo CNPJ, ainda não declarou todas as notas do mês.`,
          comoResolver: 'Prepare e envie o mês dela antes: o fechamento é um só para todos os estabelecimentos.',
        })),
    ]
    if (faltas.length) throw new RecusaDaReinf('O mês ainda não pode ser fechado.', faltas)
    // Keeps how much of the closing belongs to each sister. The Receita answers with one total per
    // taker for the whole CNPJ, and these amounts allow the split later: 31 in total less 20 from
    // a branch leaves 11 here.
    const deOutras = irmas
      .flatMap(irma => irma.vivos)
      .flatMap(({ tipo, empresaId, tomadorCnpj, totais }) =>
        tipo === 'R-2020' && tomadorCnpj && totais
          ? { empresaId, tomadorCnpj, baseCentavos: totais.baseCentavos, retencaoCentavos: totais.retencaoCentavos }
          : [],
      )
    // Services provided by a sister count too, so an establishment with no notes can close for the
    // whole CNPJ.
    const prestouServicos = deOutras.length > 0 || vivos.some(({ tipo }) => tipo === 'R-2020')
    const fechar = declaracaoDoFechamento(perApur, prestouServicos)
    // irmas records every sister, including those with no notes, which don't appear in deOutras,
    // so their credit can be confirmed as zero.
    await porNaFila(mesa, destino, fechar, { ...liberado(), deOutras, irmas: irmas.map(({ id }) => id) })
    anotar(mesa, empresaId, `mandou fechar ${mesBr(perApur)}`)
  })
  return mandarJa(contexto, empresaId)
}

export const configurar = (contexto: Contexto, empresaId: string, ambiente: AmbienteDoEsocial) =>
  naMesa(contexto, async mesa => {
    const empresa = await mesa.empresa(empresaId)
    const atual = await ambienteDaReinf(mesa, empresaId)
    // Choosing the same environment again ends here, with no permission check, no write and no
    // entry in the trail.
    if (ambiente === atual) return {}
    // The right is needed both to enter production and to leave it.
    if ([ambiente, atual].includes('producao') && !ligaOEnvioAReceita(contexto.ator))
      throw new ErroDaNuvem('permission-denied', AVISO_DO_ENVIO_A_RECEITA)
    // A complete profile is demanded only for production; the other environments can be chosen
    // with gaps and meet the check when a month is prepared.
    if (ambiente === 'producao') exigirPerfil(empresa, await baseDoAmbiente(mesa.banco, mesa.orgId))
    if (ambiente !== 'desligado') await conferirQuePodeEnviar(contexto, { empresa, ambiente })
    // Nada fica liberado no ambiente que se deixa: iria sozinho no dia da volta.
    for (const evento of await eventosEmAberto(mesa, empresaId))
      if (evento.proximaVezEm)
        mudarEventoDaReinf(mesa, evento.id, {
          proximaVezEm: null,
          ...(evento.situacao === 'enviando' && { situacao: 'atencao', emDuvida: true }),
        })
    // Written after the open events were held back. One that was being sent is now in doubt and
    // goes on only through reenviar, which requires the event's environment to be the current one.
    mesa.t.gravar(caminhoNaReinf(mesa, 'config', empresaId), { ambiente })
    anotar(mesa, empresaId, ambiente === 'desligado' ? 'desligou' : `passou para ${textosDoAmbiente[ambiente].texto}`)
    return {}
  })
