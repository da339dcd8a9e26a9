/*
 * Checks who may write and read the scheduling collections. The first table calls the rule
 * function directly; the rest goes through a real client against one test server, shared from top
 * to bottom. `tentar` is the common path: it prepares a record on the server, signs in as a role
 * and tries one create, update or delete. The tables then sort the attempts into accepted, refused
 * by code, and refused with a reason. The last tests look at reading: hidden fields, and people
 * limited to one company or one client. Those that change a user's profile put it back when they
 * finish.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  onde,
} from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { podeEscrever } from '@nuvem/comum/acesso'
import type { DadosCrus } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { diaNoFuso } from '@/data/calendario/fuso'
import { montarAtor } from '@/sessao/permissoes/ator'
import type { Permissoes } from '@/sessao/tipos'
import { acesso } from './acesso'
import { arquivarRiscoDoPosto } from './postos/riscoDoPosto'
import type { ValoresDoRisco } from './tipos'

/**
 * Builds the actor in memory, without the server. `acoes` left undefined means no actions were
 * picked, which is a different case from `{ editar: true }`: the first may create a post, the
 * second may not.
 */
const operacional = (acoes?: Permissoes['acoes']) =>
  montarAtor({
    conta: { uid: 'u1', email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
    orgId: 'casa',
    perfil: { uid: 'u1', nome: 'Ana', role: 'Operacional', ativo: true, permissoes: { acoes } },
    grupos: [],
  })
const POSTO = { nome: 'Portaria' }

// `antes: null` stands for a creation and `depois: null` for a deletion. Deleting a post is
// refused in both situations, with and without chosen actions.
test.each([
  ['sem ações escolhidas, cria', undefined, { antes: null, depois: POSTO }, true],
  ['o posto que acabou fica: ninguém o apaga', undefined, { antes: POSTO, depois: null }, false],
  ['só edita: muda um posto', { editar: true }, { antes: POSTO, depois: { nome: 'Recepção' } }, true],
  ['só edita: não apaga', { editar: true }, { antes: POSTO, depois: null }, false],
  ['só edita: não cria', { editar: true }, { antes: null, depois: POSTO }, false],
])('o servidor recusa o que a tela esconde — %s', (_, acoes, mudanca, pode) =>
  expect(podeEscrever(acesso.postos, operacional(acoes), { id: 'p1', ...mudanca })).toBe(pode),
)

/**
 * Started once for the file, so records and profiles written by one test are still there for the
 * next.
 */
const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const RECUSADA = { code: 'permission-denied' }
const por = (papel: PapelDeTeste) => ({ uid: servidor.uids[papel], nome: papel })
/**
 * Negative hours give the past: `daquiA(-48)` is two days ago.
 */
const daquiA = (horas: number) => new Date(Date.now() + horas * 3_600_000).toISOString()

/**
 * `pessoa-1` is the person the Colaborador account answers for: the same refusal passes on this
 * shift and fails when `funcionarioId` is 'outra'.
 */
const TURNO = { funcionarioId: 'pessoa-1', postoId: 'p', estado: 'publicado', data: daquiA(24).slice(0, 10) }
/**
 * Gives a calendar day in the time zone of `diaNoFuso`, not an instant: -1 is yesterday.
 */
const diaDaquiA = (dias: number) => diaNoFuso(Date.now() + dias * 86_400_000)
const ONTEM = { ...TURNO, data: diaDaquiA(-1), horario: '08:00–17:00' }
/**
 * 48 hours is enough to fall before yesterday's 08:00 at whatever time the test runs: late in the
 * evening that start is about 40 hours back. The answer was given in time and just arrives late.
 */
const CONFIRMOU_ANTES = { estado: 'confirmado', respondidoEm: daquiA(-48) }
/**
 * Ten days back also precedes the start of a shift nine days old, which is at most about 232 hours
 * ago against these 240. The refusal therefore comes from how late the answer arrives, not from
 * when it was given.
 */
const CONFIRMOU_HA_DIAS = { estado: 'confirmado', respondidoEm: daquiA(-10 * 24) }
const ALARME = { semComparecimento: { em: daquiA(0) } }
/**
 * A valid release that other rows bend one field at a time: 73 hours instead of 12, the single
 * word 'urgente' as reason, a rule that cannot be released.
 */
const LIBERACAO = {
  escopo: 'global',
  regras: ['conflito-da-noite'],
  motivo: 'Enchente no bairro',
  cancelada: false,
  valeAte: daquiA(12),
  porUid: servidor.uids.RH,
}
const TROCA = { estado: 'aprovada', pedidaPor: por('RH'), decididaPor: por('RH') }
const DESFEITO = { desfeitoEm: daquiA(0), desfeitoPorUid: servidor.uids.RH }
/**
 * The start date is the edge being tested: a new version dated 2026-06-05 is accepted, one dated
 * 2026-06-04 is refused.
 */
const RISCO = { insalubridadePct: 20, vigenteDe: '2026-06-05' }
/**
 * Uses the application's own archiving function, so the accepted row has the shape the screen
 * would send. It archives `RISCO`, with its 20%; sent over a stored 10%, the archived value does
 * not match and the write is refused.
 */
const riscoDesde = (dia: string) =>
  arquivarRiscoDoPosto(RISCO, { insalubridadePct: 40 } as ValoresDoRisco, dia) as unknown as DadosCrus
const DIARIA = { funcionarioId: 'pessoa-1', postoId: 'p', tipoJornada: 'Freelancer' }
/**
 * Same day-rate schedule as `DIARIA`, but with an earlier period as an employee. That history is
 * what makes the deletion fail, even for Admin, while `DIARIA` can be deleted by Operacional.
 */
const ERA_EMPREGADO = { ...DIARIA, jornadasAnteriores: [{ ate: '2026-11-30', tipoJornada: '12x36' }] }
const EXTRA = { status: 'a_pagar', valorCentavos: 18_000 }
const ENVIO = { status: 'enviado', enviadoPor: por('Financeiro') }
const FALTA = { funcionarioId: 'pessoa-1', data: '2027-01-04', origem: 'agenda', aprovacao: 'pendente' }

/** Sem `antes`, cria; sem `mudanca`, apaga. */
type Tentativa = [quem: PapelDeTeste, oQue: string, colecao: string, antes: DadosCrus | null, mudanca: DadosCrus | null]
/**
 * Gives each attempt its own id, so attempts do not meet in the same record. A later test reads it
 * to find the record just written, which works because the tests run one after another.
 */
let tentativas = 0

/**
 * The second item of the tuple is skipped: it exists for the test title.
 */
async function tentar(...[papel, , colecao, antes, mudanca]: Tentativa) {
  const id = `t${++tentativas}`
  // The post gets the same id as the record under test. That is what makes "a post that exists"
  // true for `postos_risco`, whose id is the post's. When the collection is `postos` itself, the
  // next line replaces it with `antes`.
  await servidor.banco.gravar(`${RAIZ}/postos/${id}`, POSTO)
  // Written straight on the server's database, so the starting state can be one that the role
  // under test would not be allowed to create.
  if (antes) await servidor.banco.semGatilhos().gravar(`${RAIZ}/${colecao}/${id}`, antes)
  const alvo = documentoPorCaminho((await entrarNoTeste(servidor, papel)).banco, RAIZ, colecao, id)
  // Tested before `antes`, because a deletion also has a previous state.
  if (!mudanca) return apagarDocumento(alvo)
  // With a previous state it is an update that sends just the changed fields; without one it is a
  // creation.
  return antes ? atualizarDocumento(alvo, mudanca) : gravarDocumento(alvo, mudanca)
}

// There is no `expect`: the promise is returned, so a refusal rejects it and fails the row.
test.each<Tentativa>([
  ['Financeiro', 'fecha o posto no feriado', 'postos', POSTO, { fechaNoFeriado: true }],
  ['Operacional', 'renomeia um posto que fecha', 'postos', { fechaNoFeriado: true }, POSTO],
  ['Operacional', 'abre uma versão do risco', 'postos_risco', RISCO, riscoDesde('2026-06-05')],
  ['Operacional', 'muda quem está zerado', 'escalas', { escalaZerada: [{ motivo: 'outro' }] }, { postoId: 'q' }],
  ['Operacional', 'apaga uma escala de diária', 'escalas', DIARIA, null],
  ['RH', 'desfaz um lote', 'escalas_lotes', { total: 1 }, DESFEITO],
  ['RH', 'apaga o turno de um remanejo', 'turnos', { ...TURNO, remanejoId: 'r' }, null],
  ['Operacional', 'limpa o alarme', 'turnos', { ...TURNO, ...ALARME }, { semComparecimento: null }],
  ['Colaborador', 'recusa o próprio turno', 'turnos', TURNO, { estado: 'recusado', respondidoEm: daquiA(0) }],
  ['RH', 'lança uma troca liberada', 'escalas_trocas', null, { ...TROCA, liberadaPor: por('RH') }],
  ['RH', 'encerra um remanejo', 'escalas_remanejos', { estado: 'valendo' }, { encerradoPor: por('RH') }],
  ['RH', 'libera uma trava', 'liberacoes_emergencia', null, LIBERACAO],
  ['Colaborador', 'confirma sem sinal, e só chega no dia seguinte', 'turnos', ONTEM, CONFIRMOU_ANTES],
  ['Operacional', 'desliga a liberação de outro', 'liberacoes_emergencia', LIBERACAO, { cancelada: true }],
  ['Financeiro', 'envia um extra', 'extras', EXTRA, ENVIO],
  ['Operacional', 'marca uma falta', 'ocorrencias', null, FALTA],
  ['RH', 'aprova a falta', 'ocorrencias', FALTA, { aprovacao: 'aprovada' }],
])('%s %s', (...tentativa) => tentar(...tentativa))

// Many rows mirror an accepted one with another role or one field changed. Financeiro may set
// `fechaNoFeriado` and Operacional may not; RH may delete a shift that has `remanejoId`, but not
// one that is merely published.
test.each<Tentativa>([
  ['Operacional', 'fecha o posto no feriado', 'postos', POSTO, { fechaNoFeriado: true }],
  ['Admin', 'marca o fecho do posto', 'postos', POSTO, { fechaEm: '2026-01-01' }],
  ['Admin', 'zera a escala por fora', 'escalas', { postoId: 'p' }, { escalaZerada: [{ inicio: '2027-01-01' }] }],
  ['Admin', 'apaga com ela os meses de empregado', 'escalas', ERA_EMPREGADO, null],
  ['Admin', 'apaga um lote', 'escalas_lotes', { total: 1 }, null],
  ['RH', 'apaga um turno publicado', 'turnos', TURNO, null],
  ['Admin', 'carimba o alarme', 'turnos', TURNO, ALARME],
  ['Colaborador', 'responde pelo colega', 'turnos', { ...TURNO, funcionarioId: 'outra' }, { estado: 'recusado' }],
  ['Colaborador', 'marca a própria presença', 'turnos', TURNO, { estado: 'confirmado', presencaManual: daquiA(0) }],
  ['RH', 'reescreve uma troca', 'escalas_trocas', TROCA, { motivo: 'outro' }],
  ['Admin', 'apaga um remanejo', 'escalas_remanejos', { encerradoPor: por('Admin') }, null],
  ['RH', 'estica uma liberação', 'liberacoes_emergencia', LIBERACAO, { valeAte: daquiA(24) }],
  ['Operacional', 'põe preço no extra', 'extras_tabela', null, { funcao: 'Vigia', valorCentavos: 1 }],
  ['Admin', 'escreve no livro do posto', 'postos_movimentos', null, { tipo: 'acrescimo' }],
  ['Financeiro', 'marca uma falta na agenda', 'ocorrencias', null, FALTA],
  ['Operacional', 'aprova a falta', 'ocorrencias', FALTA, { aprovacao: 'aprovada' }],
])('%s não %s', (...tentativa) => expect(tentar(...tentativa)).rejects.toMatchObject(RECUSADA))

const JA_PASSOU = 'Este turno já passou'
/**
 * Confirms without saying when, so the row with the old shift has no earlier answer to lean on.
 */
const SEM_HORA = { estado: 'confirmado' }
const PELA_CENTRAL = { ...TURNO, respondidoPelaCentral: true }
const DESFAZ = { estado: 'desfeita', desfeitaPor: por('RH') }
const PRESENCA_INVENTADA = { registroExterno: [{ inicio: '2026-01-01', fim: '2026-01-31' }] }
const PASSADO_DO_RISCO = 'O adicional de risco conta nos meses que já passaram'

// Here the role could do this kind of write and the data is what stops it, so each row also
// carries a piece of the expected message. When wording changes on the server, these pieces have
// to follow.
test.each<[...Tentativa, porque: string]>([
  ['Admin', 'reescreve o risco antigo', 'postos_risco', { historico: [1] }, { historico: [2] }, PASSADO_DO_RISCO],
  ['Admin', 'data o risco antes do atual', 'postos_risco', RISCO, riscoDesde('2026-06-04'), PASSADO_DO_RISCO],
  [
    'Admin',
    'muda o adicional sem arquivar o que valia',
    'postos_risco',
    RISCO,
    { insalubridadePct: 0 },
    PASSADO_DO_RISCO,
  ],
  [
    'Admin',
    'arquiva um risco inventado',
    'postos_risco',
    { ...RISCO, insalubridadePct: 10 },
    riscoDesde('2026-07-01'),
    PASSADO_DO_RISCO,
  ],
  ['Admin', 'apaga o risco de um posto que existe', 'postos_risco', { historico: [1] }, null, PASSADO_DO_RISCO],
  ['Admin', 'apaga o adicional em vigor', 'postos_risco', { insalubridadePct: 20 }, null, PASSADO_DO_RISCO],
  ['Admin', 'uma hora sem fim', 'escalas', {}, { horaSaida: '19:00'.repeat(9) }, 'horas da escala'],
  ['Admin', 'folga nos sete dias', 'escalas', null, { diasFolga: [0, 1, 2, 3, 4, 5, 6] }, 'folga nos sete dias'],
  [
    'Financeiro',
    'outro valor',
    'extras',
    EXTRA,
    { ...ENVIO, valorCentavos: 90_000 },
    'O valor de um destes extras mudou',
  ],
  ['Financeiro', 'extra sem valor', 'extras', { status: 'a_pagar' }, ENVIO, 'está sem valor'],
  ['Financeiro', 'extra que já foi', 'extras', { ...EXTRA, status: 'enviado' }, ENVIO, 'já não está "A pagar"'],
  ['RH', 'lote já desfeito', 'escalas_lotes', DESFEITO, { ...DESFEITO, desfeitoEm: daquiA(1) }, 'já foi desfeito'],
  ['Colaborador', 'turno de há muito', 'turnos', { ...TURNO, data: '2026-01-05' }, SEM_HORA, JA_PASSOU],
  ['Colaborador', 'responde hoje ao de ontem', 'turnos', ONTEM, { ...SEM_HORA, respondidoEm: daquiA(0) }, JA_PASSOU],
  ['Colaborador', 'não apareceu', 'turnos', { ...ONTEM, ...ALARME }, CONFIRMOU_ANTES, JA_PASSOU],
  ['Colaborador', 'oito dias depois', 'turnos', { ...ONTEM, data: diaDaquiA(-9) }, CONFIRMOU_HA_DIAS, JA_PASSOU],
  ['Colaborador', 'falta da central', 'turnos', PELA_CENTRAL, SEM_HORA, 'A operação já respondeu por você'],
  ['RH', 'troca já desfeita', 'escalas_trocas', { ...TROCA, ...DESFAZ }, DESFAZ, 'Esta troca já foi desfeita'],
  ['RH', 'mais de 72 horas', 'liberacoes_emergencia', null, { ...LIBERACAO, valeAte: daquiA(73) }, 'No máximo 72h'],
  [
    'RH',
    'menor de 18',
    'liberacoes_emergencia',
    null,
    { ...LIBERACAO, regras: ['menor-de-18'] },
    'não pode ser liberada',
  ],
  ['RH', 'sem explicar', 'liberacoes_emergencia', null, { ...LIBERACAO, motivo: 'urgente' }, 'Escreva o motivo'],
  [
    'RH',
    'liberação já desligada',
    'liberacoes_emergencia',
    { ...LIBERACAO, cancelada: true },
    { atualizadoEm: daquiA(0) },
    'já foi desligada',
  ],
  ['Financeiro', 'preço negativo', 'extras_tabela', null, { funcao: 'Vigia', valorCentavos: -1 }, 'maior que zero'],
  ['RH', 'presença que ninguém lançou', 'escalas', { funcionarioId: 'a' }, PRESENCA_INVENTADA, 'que o DP lançou'],
])('a quem tem o direito, a recusa diz porquê: %s, %s', async (...[papel, oQue, colecao, antes, mudanca, porque]) => {
  // A string given to `toThrow` is matched as a part of the message, so short excerpts are enough.
  await expect(tentar(papel, oQue, colecao, antes, mudanca)).rejects.toThrow(porque)
})

test('ninguém troca em nome de outro: a troca diz quem a lançou', async () => {
  // `TROCA` claims RH as its author, while Operacional is the one sending it.
  await tentar('Operacional', '', 'escalas_trocas', null, TROCA)
  // `tentar` has just used this number, so it points at the swap written above.
  const troca = await servidor.banco.ler(`${RAIZ}/escalas_trocas/t${tentativas}`)
  const { uid } = por('Operacional')
  // The write is accepted, but the stored author is the account that sent it: the server replaces
  // the uid and does not refuse.
  expect(troca).toMatchObject({ pedidaPor: { uid }, decididaPor: { uid } })
})

/**
 * An extra shift on a past day. Launching it for oneself is accepted for Operacional, which makes
 * it the base for the refused cases.
 */
const COBERTURA = { ...TURNO, funcionarioId: 'eu', data: '2026-01-05', horario: '07:00–19:00', origem: 'avulso' }
/**
 * The refused counterpart. `avisoClt` is what tips it: adding that field alone to one's own
 * `COBERTURA` is refused too.
 */
const PAGA = { ...COBERTURA, estado: 'confirmado', avisoClt: true }
const DE_FREELANCER = { ...TURNO, funcionarioId: 'freela' }
const DIARISTA = { funcionarioId: 'eu', postoId: 'p', status: 'Ativo', tipoJornada: 'Freelancer' }
const DO_DIA = { ...TURNO, funcionarioId: 'eu' }
const CONFIRMA = { estado: 'confirmado' }

// The last column says whether the write goes through. The same paid shift is refused to
// Operacional for themselves, accepted for a colleague, and accepted for Admin even for
// themselves.
test.each<[...Tentativa, aceita: boolean]>([
  ['Operacional', 'lança a própria diária', 'turnos', null, PAGA, false],
  ['Operacional', 'faz da própria cobertura uma diária', 'turnos', COBERTURA, { avisoClt: true }, false],
  ['Operacional', 'passa a si a diária de um colega', 'turnos', { ...PAGA, funcionarioId: 'x' }, COBERTURA, false],
  ['Operacional', 'lança a diária na sua outra ficha', 'turnos', null, { ...PAGA, funcionarioId: 'eu-freela' }, false],
  ['Operacional', 'dá-se uma escala de diarista', 'escalas', null, DIARISTA, false],
  ['Operacional', 'dá-a a um colega', 'escalas', null, { ...DIARISTA, funcionarioId: 'x' }, true],
  ['RH', 'freelancer, muda a sua', 'escalas', null, { ...DIARISTA, funcionarioId: 'freela' }, true],
  ['Operacional', 'marca a própria presença, na folha', 'turnos', DO_DIA, { presencaManual: daquiA(0) }, true],
  ['Operacional', 'lança a própria cobertura, na folha', 'turnos', null, COBERTURA, true],
  ['Operacional', 'lança a diária de um colega', 'turnos', null, { ...PAGA, funcionarioId: 'x' }, true],
  ['Admin', 'lança a própria diária', 'turnos', null, PAGA, true],
  ['RH', 'freelancer, marca a própria presença', 'turnos', DE_FREELANCER, { presencaManual: daquiA(0) }, false],
  ['RH', 'freelancer, confirma o dia que passou', 'turnos', { ...DE_FREELANCER, data: '2026-01-05' }, CONFIRMA, false],
  ['RH', 'freelancer, aceita o turno que vem', 'turnos', DE_FREELANCER, CONFIRMA, true],
])('%s %s', async (...[papel, oQue, colecao, antes, mudanca, aceita]) => {
  await servidor.banco.gravar(`${RAIZ}/funcionarios/freela`, { nome: 'Rui', vinculo: 'Freelancer' })
  await servidor.banco.gravar(`${RAIZ}/funcionarios/eu`, { nome: 'Eva', cpf: '529.982.247-25' })
  // Second record of the same person, with the same CPF but without punctuation. The row that
  // targets `eu-freela` is refused, so the two are matched by digits and not by the text as typed.
  await servidor.banco.gravar(`${RAIZ}/funcionarios/eu-freela`, { nome: 'Eva', cpf: '52998224725' })
  const perfil = `${RAIZ}/usuarios/${servidor.uids[papel]}`
  // RH becomes the freelancer, the other roles become Eva. This link is what turns a record into
  // the user's own.
  await servidor.banco.atualizar(perfil, { funcionarioId: papel === 'RH' ? 'freela' : 'eu' })
  // The profile lives on the shared server, so the link is removed even when the test fails;
  // otherwise later tests would run with it.
  onTestFinished(async () => void (await servidor.banco.atualizar(perfil, { funcionarioId: null })))
  const feita = tentar(papel, oQue, colecao, antes, mudanca)
  // The refusal has to be about one's own shift or schedule and mention another person, so a
  // refusal for an unrelated reason does not pass.
  await (aceita ? feita : expect(feita).rejects.toThrow(/^(O seu próprio turno|A sua própria escala).*, outra pessoa /))
})

test('o motivo de uma escala zerada só chega a quem faz a folha', async () => {
  const datas = { id: 'z', inicio: '2027-01-01' }
  // Six fields in total: the two from `datas` and four about the reason.
  const periodo = { ...datas, motivo: 'inss-doenca', observacao: 'hérnia', salario: 'pago', mesmaDoenca: true }
  await servidor.banco.gravar(`${RAIZ}/escalas/zerada`, { escalaZerada: [periodo] })
  const lidoPor = async (papel: PapelDeTeste) =>
    (
      await lerDocumento(documentoPorCaminho((await entrarNoTeste(servidor, papel)).banco, RAIZ, 'escalas', 'zerada'))
    ).data()
  // Operacional still gets the period, but with two keys out of six. The check counts keys, so a
  // new field that leaks would make it fail.
  expect(await lidoPor('Operacional')).toMatchObject({
    escalaZerada: [expect.toSatisfy(p => Object.keys(p).length === 2)],
  })
  expect(await lidoPor('Financeiro')).toMatchObject({ escalaZerada: [periodo] })
})

test('quem cuida de uma empresa não recebe lotação, turno nem extra de gente de outra', async () => {
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Operacional}`
  await servidor.banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['minha'] } })
  onTestFinished(async () => void (await servidor.banco.atualizar(perfil, { permissoes: {} })))
  const { banco } = await entrarNoTeste(servidor, 'Operacional')
  for (const empresaId of ['minha', 'outra'])
    await servidor.banco.gravar(`${RAIZ}/funcionarios/${empresaId}`, { empresaId })
  for (const nome of ['escalas', 'turnos', 'extras']) {
    for (const id of ['minha', 'outra'])
      await servidor.banco.semGatilhos().gravar(`${RAIZ}/${nome}/${id}`, { funcionarioId: id })
    const colecao = colecaoPorCaminho(banco, RAIZ, nome)
    const da = (empresa: string) => lerConsulta(consulta(colecao, onde('empresaDaPessoa', '==', empresa)))
    expect((await da('minha')).docs.map(({ id }) => id)).toEqual(['minha'])
    // Asking for the other company is an error, not an empty list.
    await expect(da('outra')).rejects.toMatchObject(RECUSADA)
  }
})

test('quem só cuida de um cliente não lê nem muda a escala e o ponto nos postos de outro; os dias de antes são de quem o posto era', async () => {
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Operacional}`
  await servidor.banco.atualizar(perfil, { permissoes: { clientesPermitidos: ['meu'] } })
  onTestFinished(async () => void (await servidor.banco.atualizar(perfil, { permissoes: {} })))
  const { banco } = await entrarNoTeste(servidor, 'Operacional')
  const guardado = servidor.banco.semGatilhos()
  for (const clienteId of ['meu', 'outro']) await guardado.gravar(`${RAIZ}/postos/do-${clienteId}`, { clienteId })
  await guardado.gravar(`${RAIZ}/postos/passou`, { clienteId: 'meu' })
  // The post moved to the other client five days ago. Records from nine days ago belong to the
  // time of 'meu', those from yesterday to 'outro'.
  await guardado.atualizar(`${RAIZ}/postos/passou`, { clienteId: 'outro', valeDesde: diaDaquiA(-5) })
  // The offset becomes part of the id: 'passou' with -9 gives `passou-9`, so the minus sign serves
  // as the separator.
  const dias = { 'do-meu': [-1], 'do-outro': [-1], passou: [-9, -1] }
  for (const nome of ['escalas', 'turnos', 'pontos', 'ocorrencias', 'extras']) {
    for (const [postoId, deles] of Object.entries(dias))
      for (const dia of deles)
        await guardado.gravar(`${RAIZ}/${nome}/${postoId}${dia}`, { postoId, data: diaDaquiA(dia) })
    const um = (id: string) => documentoPorCaminho(banco, RAIZ, nome, id)
    const vistos = await Promise.all(
      ['do-meu-1', 'do-outro-1', 'passou-9', 'passou-1'].map(async id => !!(await lerDocumento(um(id))).data()),
    )
    // In order: own post, other's post, moved post before the change, moved post after it. The
    // third is visible except in `escalas`, where the present client decides whatever the date.
    // The collection name is included so that a failure shows which one it was.
    expect([nome, ...vistos]).toEqual([nome, true, false, nome !== 'escalas', false])
    await expect(atualizarDocumento(um('do-outro-1'), { observacao: 'x' })).rejects.toMatchObject(RECUSADA)
  }
  const risco = documentoPorCaminho(banco, RAIZ, 'postos_risco', 'do-outro')
  await guardado.gravar(`${RAIZ}/postos_risco/do-outro`, { adicionalPericulosidade: true })
  // Reading gives a document that seems not to exist, while writing below is refused outright.
  expect((await lerDocumento(risco)).exists()).toBe(false)
  await expect(atualizarDocumento(risco, { adicionalPericulosidade: false })).rejects.toMatchObject(RECUSADA)

  // Na reserva técnica, a pessoa está à espera de quem precisar dela.
  await guardado.atualizar(`${RAIZ}/escalas/do-outro-1`, { postoId: '' })
  // The same document was hidden inside the loop; leaving the other client's post is what makes it
  // readable.
  expect((await lerDocumento(documentoPorCaminho(banco, RAIZ, 'escalas', 'do-outro-1'))).exists()).toBe(true)
})
