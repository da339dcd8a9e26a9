/*
 * Tests how the union switches are turned on and off, how long an agreement version may last, and
 * which writes the server accepts from each role. The first tables call the functions directly
 * with a fixed date. The rest start a test server, put a document in its initial state, and then
 * try the change signed in as a given role. Those cases reuse the same document paths, so each one
 * sets its own starting point instead of relying on the previous one.
 */
import { apagarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import type { DadosCrus } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { mesAnterior } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { type Instrumento, validarVigenciaDaVersao } from '../instrumentos'
import { type ChavesDaRegua, mudarAbrangencia, mudarChave, mudarVariosAcordos, regrasNaData } from './chaves'
import { acordo, convencao, SINDICATOS, versoes } from './paraTestes'

const LIGADA = { chaveLigadaEm: '2026-01-10T12:00:00.000Z' }
const COMPARADA = { sombraDesde: '2026-05', sombraPor: 'Bia' }
/**
 * The two clocks disagree on purpose: 01:00 UTC on July 1 is still 22:00 on June 30 at UTC-3, so a
 * month taken from the timestamp would be July instead of June.
 */
const pedido = (enquadramentoSindical: ChavesDaRegua, acao: 'comparar' | 'ligar' | 'desligar' = 'ligar') => ({
  config: { enquadramentoSindical },
  acao,
  quem: 'Ana',
  hoje: '2026-06-30',
  agoraISO: '2026-07-01T01:00:00.000Z',
})

// Each row lacks one precondition: no comparison at all, the main switch off, a comparison begun
// in the current month (June, so not yet a whole one), or the sum not yet on.
test.each([
  [mudarChave, {}, 'Compare uma competência inteira'],
  [mudarAbrangencia, { abrangencia: COMPARADA }, 'Ligue a chave dos sindicatos antes'],
  [mudarAbrangencia, { ...LIGADA, abrangencia: { sombraDesde: '2026-06' } }, 'Compare uma competência inteira'],
  [mudarVariosAcordos, { ...LIGADA, variosAcordos: COMPARADA }, 'Ligue antes a soma'],
])('não liga antes da hora (%#)', (mudar, chaves, erro) =>
  expect(mudar(pedido(chaves))).toEqual({ erro: expect.stringContaining(erro) }),
)

test('a regra ligada às 22h do último dia de junho vale em junho, e desligada guarda a comparação', () => {
  const ligada = mudarAbrangencia(pedido({ ...LIGADA, abrangencia: COMPARADA }))
  if ('erro' in ligada) throw new Error(ligada.erro)
  // Although turned on at the end of June, the rule holds from June 1: it works by whole months,
  // not from the instant of the click.
  expect(['2026-05-31', '2026-06-01'].map(dia => regrasNaData(ligada.patch, dia).valeAbrangencia)).toEqual([
    false,
    true,
  ])
  // Turning it off sets ligadaEm and ligadaPor to null but keeps sombraDesde and sombraPor.
  expect(mudarAbrangencia(pedido(ligada.patch.enquadramentoSindical, 'desligar'))).toEqual({
    patch: { enquadramentoSindical: { ...LIGADA, abrangencia: { ...COMPARADA, ligadaEm: null, ligadaPor: null } } },
  })
})

// The last number is how many refusals are expected. The end may fall on the same day two years
// later, but not the day after. From February 29, 2024 the limit is February 28, 2026, as that
// year has no 29th. An end before the start, or a blank one, gives a single refusal.
test.each([
  ['2024-01-15', '2026-01-15', 0],
  ['2024-01-15', '2026-01-16', 1],
  ['2024-02-29', '2026-02-28', 0],
  ['2024-02-29', '2026-03-01', 1],
  ['2024-01-15', '2024-01-14', 1],
  ['2024-01-15', '', 1],
])('vigência de %s a %s', (vigenteDe, vigenteAte, recusas) =>
  expect(validarVigenciaDaVersao({ vigenteDe, vigenteAte })).toHaveLength(recusas),
)

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const dp = (enquadramentoSindical: ChavesDaRegua) => ({ enquadramentoSindical })
const HA_TEMPO = { sombraDesde: '2020-01' }
/**
 * Taken from the real clock, unlike the fixed dates above, so that "this month" remains true
 * whenever the tests run.
 */
const NESTE_MES = { sombraDesde: hoje().slice(0, 7) }
const ATE_ONTEM = [{ de: '2026-01', ate: mesAnterior(hoje().slice(0, 7)) }]
const AGORA = { chaveLigadaEm: agoraEmISO() }
const DO_MES = 'só muda do mês atual em diante'
const SINDICATO = SINDICATOS[0]!
/**
 * "Without end" here means an end in 2099, far past the two-year limit: accepted in a draft,
 * refused once the version becomes active.
 */
const semFim = (situacao: 'ativa' | 'rascunho') =>
  convencao('a', { versoes: versoes({}, { situacao, vigenteAte: '2099-01-01' }) })

/**
 * Returns a word instead of throwing, so success and refusal can be compared in the same way.
 */
async function gravou(papel: PapelDeTeste, colecao: string, antes: object | null, depois: object | null) {
  const caminho = `${RAIZ}/${colecao}/dp`
  // The initial state is written through the server's own handle, not as the role being tested. A
  // null `antes` deletes whatever an earlier case left at this path.
  await (antes ? servidor.banco.gravar(caminho, antes) : servidor.banco.apagar(caminho))
  const alvo = documentoPorCaminho((await entrarNoTeste(servidor, papel)).banco, RAIZ, colecao, 'dp')
  const escrita = depois ? gravarDocumento(alvo, depois as DadosCrus) : apagarDocumento(alvo)
  return escrita.then(
    () => 'gravou',
    erro => (erro.code === 'failed-precondition' ? erro.message : erro.code),
  )
}

// The last column is the expected outcome: true for a write that goes through, false for a plain
// permission refusal, and a text for a refusal that explains itself. Rows that repeat a title with
// another role show that the role alone changes the answer.
test.each<[string, PapelDeTeste, string, object | null, object | null, boolean | string]>([
  ['cria o sindicato', 'RH', 'sindicatos', null, SINDICATO, true],
  ['cria o sindicato', 'Operacional', 'sindicatos', null, SINDICATO, false],
  ['apaga o sindicato', 'Admin', 'sindicatos', SINDICATO, null, false],
  ['troca o CNPJ', 'Admin', 'sindicatos', SINDICATO, { ...SINDICATO, cnpj: '99888777000166' }, 'e não muda mais'],
  ['corrige o CNPJ de dígito errado', 'RH', 'sindicatos', { ...SINDICATO, cnpj: '11222333000182' }, SINDICATO, true],
  [
    'erra o CNPJ',
    'RH',
    'sindicatos',
    { ...SINDICATO, cnpj: '' },
    { ...SINDICATO, cnpj: '11222333000182' },
    'CNPJ inválido',
  ],
  ['tira o nome', 'RH', 'sindicatos', SINDICATO, { ...SINDICATO, nome: ' ' }, 'Escreva o nome'],
  ['guarda o rascunho sem fim', 'RH', 'instrumentos', null, semFim('rascunho'), true],
  ['ativa a versão sem fim', 'RH', 'instrumentos', semFim('rascunho'), semFim('ativa'), 'A vigência passa de 2 anos'],
  [
    'tira do acordo ativo quem o assinou',
    'RH',
    'instrumentos',
    acordo('a'),
    { ...acordo('a'), empresaIds: [] },
    'as empresas que o assinaram',
  ],
  ['estraga os anexos', 'RH', 'instrumentos', convencao('a'), { ...convencao('a'), anexos: 'e1' }, false],
  ['começa a comparar', 'RH', 'config', {}, dp(NESTE_MES), true],
  ['data a comparação no passado', 'Admin', 'config', {}, dp(HA_TEMPO), DO_MES],
  ['liga a chave comparada', 'RH', 'config', dp(HA_TEMPO), dp({ ...HA_TEMPO, ...AGORA }), true],
  ['liga a chave comparada', 'Operacional', 'config', dp(HA_TEMPO), dp({ ...HA_TEMPO, ...AGORA }), false],
  [
    'liga no mês da comparação',
    'Admin',
    'config',
    dp(NESTE_MES),
    dp({ ...NESTE_MES, ...AGORA }),
    'Compare uma competência inteira',
  ],
  ['desliga a chave e guarda os meses de antes', 'RH', 'config', dp(LIGADA), dp({ chaveContou: ATE_ONTEM }), true],
  ['muda os meses em que a chave contou', 'Admin', 'config', dp({ chaveContou: ATE_ONTEM }), dp({}), DO_MES],
  [
    'liga a soma para trás',
    'Admin',
    'config',
    dp({ ...LIGADA, soma: HA_TEMPO }),
    dp({ ...LIGADA, soma: { ...HA_TEMPO, ligadaEm: '2020-03-01' } }),
    DO_MES,
  ],
])('%s: %s', async (_, papel, colecao, antes, depois, pode) => {
  // toContain lets a row quote just a piece of the server's message.
  const resposta = typeof pode === 'string' ? pode : pode ? 'gravou' : 'permission-denied'
  expect(await gravou(papel, colecao, antes, depois)).toContain(resposta)
})

/**
 * A record whose exception points to 'dp', the same id that gravou writes, so this person follows
 * the agreement under test even when their company isn't in its annexes.
 */
const excecaoDe = (empresaId: string) => ({
  empresaId,
  enquadramentoSindical: [{ instrumentoId: 'dp', desde: '2026-01-01' }],
})
/**
 * The same annex repeated for two companies, so that e1 and e2 both follow the agreement.
 */
const DAS_DUAS = convencao('a', {
  anexos: ['e1', 'e2'].map(empresaId => ({ ...convencao('a').anexos![0]!, empresaId })),
})
const NOVA = versoes({}, { id: 'seguinte', vigenteDe: '2027-01-01', vigenteAte: '2027-12-31' })
const daEmpresa = (qual: string) => ({
  ...DAS_DUAS,
  anexos: DAS_DUAS.anexos!.filter(({ empresaId }) => empresaId === qual),
})

// The user may add a version or withdraw their own company, but may not take the agreement, its
// active version or an annex away from a company they can't see. An exception on a single employee
// of that other company is enough to block it.
test.each<[string, Instrumento, object | null, object, boolean]>([
  ['apaga a que só a sua segue', convencao('a'), null, excecaoDe('e1'), true],
  ['apaga a que rege alguém de outra por exceção', convencao('a'), null, excecaoDe('e2'), false],
  ['apaga-a de um dia em diante', convencao('a'), { ...convencao('a'), apagada: true }, excecaoDe('e2'), false],
  ['apaga a que outra também segue', DAS_DUAS, null, {}, false],
  ['tira-lhe a versão ativa', DAS_DUAS, { ...DAS_DUAS, versoes: [] }, {}, false],
  ['junta-lhe a do ano seguinte', DAS_DUAS, { ...DAS_DUAS, versoes: DAS_DUAS.versoes!.concat(NOVA) }, {}, true],
  ['sai da que outra também segue', DAS_DUAS, daEmpresa('e2'), {}, true],
  ['tira a outra da que as duas seguem', DAS_DUAS, daEmpresa('e1'), {}, false],
])('quem só cuida da empresa "e1" %s: %#', async (_, antes, depois, ficha, pode) => {
  const { banco, uids } = servidor
  // Narrows the RH user to e1. Nothing in this test undoes it, so a case added after this table
  // should not assume an unrestricted RH.
  await banco.mesclar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  // Rewritten in every case: an empty record clears the exception left by the one before.
  await banco.gravar(`${RAIZ}/funcionarios/ana`, ficha)
  expect(await gravou('RH', 'instrumentos', antes, depois)).toContain(
    pode ? 'gravou' : 'Uma empresa que você não vê também segue esta convenção',
  )
})
