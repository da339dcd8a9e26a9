/*
 * Reads from the database what measuring a contract's month needs: posts, people, punches, extra
 * shifts, presences and absences. lerPostosEPessoas comes first, as it checks the caller's limits
 * and yields the posts and assignments that others take as arguments; lerPresencasEDiarias also
 * needs the extra shifts and punches already read. The other readers check no limits themselves.
 * Nearly all go through umPorUm, which runs one query per id.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import type { Banco, Busca } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { diasDoMes, ehMes, type Mes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { umId } from '@/data/servidor/umId'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { buscasDoPonto, porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { instanteDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import type { Tolerancias } from '@/escalas/jornada/jornadaParaFrequencia'
import { buscasDoLivro } from '@/escalas/postos/buscasDoLivro'
import { saiuDoPosto } from '@/escalas/relatorios/livroDoPosto'
import type { Extra, Lotacao, MovimentoDoPosto, Posto, Turno } from '@/escalas/tipos'
import { lotacoesValendo } from '@/escalas/valendo/lotacoesValendo'
import type { RondaComecada } from '@/escalas/valendo/presenca'
import { ondeBateu } from '@/ponto/batidas/ondeBateu'
import { lerEscalasDasPessoas } from '@/ponto/batidas/servidor/escalasDasPessoas'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { contratoNoMes } from '../../contratos/contratoNoMes'
import { contratoAteOEncerramento, type EncerramentoDeContrato } from '../../contratos/contratoSituacao'
import { diasCobradosNoMes } from '../../contratos/valorDoMes'
import type { Contrato } from '../../tipos'
import { periodoDasBatidas } from '../apurarMedicao'
import { entradaQueConta } from '../compararComPonto'

/**
 * The cap on posts also bounds the work, since each post costs several queries.
 */
export const pedidoDaApuracao = z.object({
  contratoId: umId,
  competencia: z.string().refine(ehMes, 'Informe a competência primeiro.'),
  postoIds: z.array(umId).max(500),
})

type Filtros = NonNullable<Busca['filtros']>

/**
 * What the earlier readers returned, handed on so that lerPresencasEDiarias does not read it
 * again.
 */
interface LidosDosPostos {
  clienteId: string
  postoIds: readonly string[]
  lotacoes: readonly Lotacao[]
  avulsos: readonly Turno[]
  pontos: readonly Ponto[]
}

/**
 * The Set spares repeated ids: 'a', 'a', 'b' make two queries, and no ids make none. Queries run
 * one after another, and the same document can still come back from two separate calls.
 */
async function umPorUm<T>(banco: Banco, colecao: string, campo: string, ids: readonly string[], mais: Filtros = []) {
  const achados: T[] = []
  for (const valor of new Set(ids))
    achados.push(...(await banco.buscar<T>(colecao, { filtros: [[campo, '==', valor], ...mais] })))
  return achados
}

/** Sem os limites de quem pediu: o turno coberto por alguém de outra empresa do grupo não pode virar desconto. */
export async function lerPostosEPessoas(
  contexto: Contexto,
  { contratoId, competencia, postoIds }: z.output<typeof pedidoDaApuracao>,
) {
  const { banco, ator } = contexto
  const raiz = `orgs/${ator.orgId}`
  const guardado = await banco.ler<Contrato>(`${raiz}/contratos/${contratoId}`)
  if (!guardado) throw recusa('Escolha o contrato.')
  const contrato = contratoNoMes(guardado, competencia)
  // Checked against the contract of that month and before any post is read, because the reads
  // below are not narrowed to what the caller may see.
  await conferirLimites(contexto, { empresa: contrato.empresaId, cliente: contrato.clienteId, posto: postoIds })
  const encerramentos = await banco.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`, {
    filtros: [['contratoId', '==', contratoId]],
  })
  const pedidos = await umPorUm<Posto>(banco, `${raiz}/postos`, CAMPO_ID, postoIds)
  const { clienteId } = contrato
  // One day with the contract's client is enough: a post that passed to another client on the 20th
  // still counts. Requested posts that never were this client's in the month drop out without an
  // error.
  const postos = pedidos.filter(posto => diasDoMes(competencia).some(dia => naData(posto, dia).clienteId === clienteId))
  const ids = postos.map(({ id }) => id)
  const estao = await umPorUm<Lotacao>(banco, `${raiz}/escalas`, 'postoId', ids)
  // Quem foi transferido daqui desde então só se acha pelo livro do posto: a lotação diz onde está hoje.
  const livro: MovimentoDoPosto[] = []
  for (const desde of buscasDoLivro(`${competencia}-01`))
    livro.push(...(await umPorUm<MovimentoDoPosto>(banco, `${raiz}/postos_movimentos`, 'postoId', ids, [desde])))
  // Joins who is assigned now with who left according to the post's book. Someone may be in both,
  // and umPorUm takes care of the repetition; records without a person are discarded.
  const pessoas = [...estao, ...livro.filter(saiuDoPosto)].map(({ funcionarioId }) => funcionarioId).filter(Boolean)
  // Assignments are read again by person, not by post: the first search lacks those at other
  // posts, and without them nobody would be seen to have changed post.
  return {
    clienteId,
    cobrados: diasCobradosNoMes(contratoAteOEncerramento(contrato, encerramentos), competencia),
    postos,
    lotacoes: await umPorUm<Lotacao>(banco, `${raiz}/escalas`, 'funcionarioId', pessoas),
    funcionarios: await umPorUm<Funcionario>(banco, `${raiz}/funcionarios`, CAMPO_ID, pessoas),
    dp: await banco.ler<NonNullable<FeriadosDoAmbiente> & Tolerancias>(`${raiz}/config/dp`),
  }
}

/** As dos postos, as de quem os cobriu pelo relógio de outro e, só para o aviso, as que não dizem o posto. */
export async function lerBatidas({ banco, ator }: Contexto, competencia: Mes, postoIds: readonly string[]) {
  const colecao = `orgs/${ator.orgId}/pontos` as const
  const { de, ate } = periodoDasBatidas(competencia)
  // The upper limit is the day after, exclusive: with ate on 31 October it is before 1 November,
  // which also takes in a data that carries a time on the last day.
  const noPeriodo: Filtros = [
    ['data', '>=', de],
    ['data', '<', somarDias(ate, 1)],
  ]
  const lidas = [
    ...(await umPorUm<Ponto>(banco, colecao, 'postoId', postoIds, noPeriodo)),
    ...(await umPorUm<Ponto>(banco, colecao, 'cobertura.postoId', postoIds, noPeriodo)),
    ...(await banco.buscar<Ponto>(colecao, { filtros: [['postoId', '==', null], ...noPeriodo] })),
  ]
  // A punch made at one measured post to cover another comes out of both searches, and counting it
  // twice would be wrong; merging by id leaves one.
  return [...mapaPorId(lidas).values()]
}

/**
 * Quem abriu um posto à noite, e só no dia seguinte se lotou nele, bateu no de antes: o telefone escreve o posto em que a pessoa então
 * constava, e essa batida já não muda.
 */
export async function lerBatidasNoPostoDeAntes(
  { banco, ator }: Contexto,
  competencia: Mes,
  { postos, lotacoes }: { postos: readonly Posto[]; lotacoes: readonly Lotacao[] },
): Promise<Ponto[]> {
  const raiz = `orgs/${ator.orgId}`
  const { de, ate } = periodoDasBatidas(competencia)
  // Only people with two or more different posts valid in the period matter. Two assignments to
  // the same post make a set of one and are left out.
  const mudaram = [...agruparPor(lotacoes, ({ funcionarioId }) => funcionarioId)].flatMap(([id, dela]) =>
    new Set(lotacoesValendo(dela, { de, ate }).map(({ postoId }) => postoId)).size > 1 ? id : [],
  )
  if (!mudaram.length) return []
  const ids = new Set(postos.map(({ id }) => id))
  const batidas = await umPorUm<Ponto>(banco, `${raiz}/pontos`, 'funcionarioId', mudaram, [
    ['data', '>=', de],
    ['data', '<', somarDias(ate, 1)],
  ])
  // Punches with a cover or without a post are left out, as lerBatidas already searches for those
  // in its own way.
  const entradas = batidas.filter(ponto => entradaQueConta(ponto) && !ponto.cobertura && !!ponto.postoId)
  if (!entradas.length) return []
  // Schedules are the costlier part, so they are read only once there are entries left to place.
  const { escalaDe } = await lerEscalasDasPessoas(banco, raiz, mudaram, { de, ate })
  // An entry written at post A is kept when the schedule puts the person at B at that instant and
  // B is among the measured posts. If no post is found, or it is the one already written, the
  // entry is not returned.
  return entradas.filter(ponto => {
    const onde = ondeBateu({ tipo: ponto.tipo, ms: instanteDaBatida(ponto) }, escalaDe(ponto.funcionarioId))
    return !!onde && onde !== ponto.postoId && ids.has(onde)
  })
}

/** Os de quem foi escalado para estes postos sem ser da equipe, nos dias das batidas. */
export function lerAvulsos({ banco, ator }: Contexto, competencia: Mes, postoIds: readonly string[]) {
  // The period is that of the punches and not the bare month, so that these shifts can be matched
  // with what lerBatidas returns.
  const { de, ate } = periodoDasBatidas(competencia)
  return umPorUm<Turno>(banco, `orgs/${ator.orgId}/turnos`, 'postoId', postoIds, [
    ['data', '>=', de],
    ['data', '<=', ate],
    ['origem', '==', 'avulso'],
  ])
}

/**
 * O que mais diz se alguém veio: as rondas começadas com o rosto, as diárias destes postos e as lotações, com as presenças dadas em
 * lote, também de quem cobriu e de quem bateu sem posto.
 */
export async function lerPresencasEDiarias(
  { banco, ator }: Contexto,
  competencia: Mes,
  { clienteId, postoIds, lotacoes, avulsos, pontos }: LidosDosPostos,
) {
  const raiz = `orgs/${ator.orgId}`
  const { de, ate } = periodoDasBatidas(competencia)
  const nosDias: Filtros = [
    ['data', '>=', de],
    ['data', '<=', ate],
  ]
  // Read page by page, keeping four fields of the rounds that began with the face, so the full
  // documents do not gather in memory. The search is by client, so rounds at the client's other
  // posts come too.
  const rondas: RondaComecada[] = []
  for await (const pagina of banco.paginas<RondaComecada>(`${raiz}/rondas_sem_trilha`, {
    filtros: [['clienteId', '==', clienteId], ...nosDias],
  }))
    for (const { funcionarioId, iniciadaEm, autenticacao, postoId } of pagina)
      if (autenticacao === 'facial') rondas.push({ funcionarioId, iniciadaEm, autenticacao, postoId })
  const lidas = new Set(lotacoes.map(({ funcionarioId }) => funcionarioId))
  // People seen only in an extra shift or in a punch without a post have no assignments read yet.
  // Those already read are skipped, otherwise their assignments would appear twice in presencas.
  const deFora = [...avulsos, ...pontos.filter(({ postoId }) => !postoId)]
    .map(({ funcionarioId }) => funcionarioId)
    .filter(id => !lidas.has(id))
  const deles = await umPorUm<Lotacao>(banco, `${raiz}/escalas`, 'funcionarioId', deFora)
  return {
    presencas: { rondas, lotacoes: [...lotacoes, ...deles] },
    diarias: await umPorUm<Extra>(banco, `${raiz}/extras`, 'postoId', postoIds, nosDias),
  }
}

/** As ausências que tocam o mês e o que o DP disse dos dias dele, por pessoa. */
export async function lerAusenciasEAjustes({ banco, ator }: Contexto, competencia: Mes, pessoas: readonly string[]) {
  // Here the limits are those of the calendar month, unlike the punches, which follow
  // periodoDasBatidas.
  const buscas = buscasDoPonto({ de: `${competencia}-01`, ate: ultimoDiaDoMes(competencia) })
  // Each search brings its own collection and filters; the person is added to them, and the
  // results come out grouped by person.
  const delas = async <T extends { funcionarioId: string }>({
    colecao,
    filtros,
  }: (typeof buscas)[keyof typeof buscas]) =>
    porPessoa(await umPorUm<T>(banco, `orgs/${ator.orgId}/${colecao}`, 'funcionarioId', pessoas, filtros))
  return {
    ferias: await delas<Ferias>(buscas.ferias),
    ocorrencias: await delas<Ocorrencia>(buscas.ocorrencias),
    ajustes: await delas<AjusteDeFrequencia>(buscas.ajustes),
  }
}
