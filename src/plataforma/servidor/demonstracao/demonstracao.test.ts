/*
 * Checks the demonstration data for consistency, then opens it on a real server and signs in with
 * every entry it returns. Most tests read one set of documents generated while the module loads,
 * through a helper that merges those sharing a collection and id. The server is shared as well:
 * the opening test fills it, and the payroll tests borrow its workers. Expected counts, months and
 * names are tied to the fixed day and to the example data, so changing either can move them.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { codificar, type DadosCrus } from '@nuvem/comum/valores'
import { recusaDosCompridos } from '@nuvem/servidor/camposCurtos'
import type { Servidor } from '@nuvem/servidor/servidor'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { tabelaDeAcesso } from '@/acesso'
import { fichasRepetidas, fichasSuspeitas } from '@/cadastro/importacao/faxinaCadastro'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { conferirDocumento } from '@/data/texto/documento'
import type { Lotacao } from '@/escalas/tipos'
import { movimentosDesde } from '@/financeiro/conciliacao/casar/demonstracao/movimentos'
import type { SessaoDeConciliacao } from '@/financeiro/conciliacao/casar/tipos'
import { avaliarLimites } from '@/financeiro/limites/avaliarLimites'
import { DA_PIOR_A_MELHOR, type DocumentoDosLimites, passouDoTeto } from '@/financeiro/limites/tipos'
import { margemPostos } from '@/financeiro/margens/margemPostos'
import { mesDosEstouros } from '@/financeiro/pagar/demonstracao/casos'
import { POSTO_NO_PREJUIZO } from '@/financeiro/recorrentes/demonstracao'
import { calcularMesDeUmaVez } from '@/folha/calculo/calcularMes'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { calcularMesEmLinhas } from '@/folha/calculo/servidor/calcularMesEmLinhas'
import { abrirServidor } from '@/servidor'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { abrirDemonstracao } from './entradas'
import { emOrdem, gerarDemonstracao } from './gerar'

// A demonstração cresce com as salas, e gravá-la inteira leva tempo.
vi.setConfig({ testTimeout: 400_000, hookTimeout: 400_000 })

/**
 * A leap day that also ends its month. The literal months further down are chosen around it, so
 * they move together.
 */
const HOJE = '2024-02-29'
const documentos = [...(await gerarDemonstracao(HOJE)).values()].flat()
/** Como ficam depois que todas as salas escreveram: uma completa os documentos da outra. */
const de = <T>(colecao: string) => {
  // A Map keeps an id where it first appeared, even when later documents add to it. The bank
  // statement test needs that order, because it compares each session with the one before.
  const porId = new Map<string, object>()
  // On a field that two rooms both write, the later one wins: {a: 1, b: 1} followed by {b: 2}
  // gives {a: 1, b: 2}.
  for (const { id, dados } of documentos.filter(d => d.colecao === colecao))
    porId.set(id, { ...porId.get(id), ...dados, id })
  return [...porId.values()] as (T & { id: string })[]
}

let servidor: Servidor
beforeAll(async () => {
  servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
})
afterAll(() => servidor.fechar())

test('o mesmo dia dá sempre os mesmos documentos', async () => {
  // A second generation must match the first in content and in order, so nothing may depend on the
  // clock or on unseeded chance.
  expect([...(await gerarDemonstracao(HOJE)).values()].flat()).toEqual(documentos)
})

const recusarCompridos = recusaDosCompridos(tabelaDeAcesso)

// Days around the turn of the year, and the first day after a February of 28 days, where month
// arithmetic crosses a boundary.
test.each(['2026-12-31', '2027-01-01', '2027-01-04', '2027-03-01'])('em %s, tudo se pode gravar e ler', async dia => {
  const tortos = (await demonstracaoDe(dia)).filter(({ colecao, id, dados }) => {
    const depois = codificar(dados) as DadosCrus
    // The result is not used: a refusal fails the test only by throwing. With antes null, each
    // document is presented as a new one.
    recusarCompridos(AMBIENTE_DE_DEMONSTRACAO, { colecao, id, antes: null, depois })
    // The search runs over text, so it also finds a bad value glued into an id, such as x-NaN. The
    // word boundaries spare longer words that merely contain those letters.
    return /\bNaN\b|undefined|Invalid Date/.test(id + JSON.stringify(depois))
  })
  // One bad document is enough to fail; the slice only keeps the failure message down to three.
  expect(tortos.slice(0, 3)).toEqual([])
})

test('uma empresa de verdade: gente com documentos que conferem, cada um com o seu', () => {
  // The prefix leaves out the other records in the collection, such as the sobra- leftovers that
  // the next test looks for.
  const pessoas = de<Funcionario>('funcionarios').filter(({ id }) => id.startsWith('pessoa-'))
  expect(pessoas).toHaveLength(300)
  // conferirDocumento gives null for a number that checks out, so whatever survives the filter is
  // a complaint.
  expect(pessoas.map(p => conferirDocumento(p.cpf, 'PF')).filter(Boolean)).toEqual([])
  expect(new Set(pessoas.map(p => p.cpf)).size).toBe(300)
  for (const colecao of ['empresas', 'clientes'])
    for (const { cnpj, tipoPessoa = 'PJ' } of de<{ cnpj: string; tipoPessoa?: 'PJ' | 'PF' }>(colecao))
      expect(conferirDocumento(cnpj, tipoPessoa)).toBeNull()
})

test('a faxina do cadastro tem o que achar, e só o que uma planilha antiga deixou', () => {
  const fichas = de<Funcionario>('funcionarios')
  // The comparison is exact: one record for each reason, in this order, and no other suspicious
  // record.
  expect(fichasSuspeitas(fichas).map(({ motivo }) => motivo)).toEqual([
    'cabecalho',
    'sem_dados',
    'totalizador',
    'truncado',
  ])
  const repetidas = fichasRepetidas(fichas)
  expect(new Set(repetidas.map(({ tipo }) => tipo))).toEqual(new Set(['cpf', 'nome']))
  // Three groups of duplicates, each with exactly one leftover record among its members.
  expect(repetidas.map(({ membros }) => membros.filter(({ id }) => id.startsWith('sobra-')).length)).toEqual([1, 1, 1])
})

test('tudo o que aponta para outro registro o encontra', () => {
  const COLECAO_DO_CAMPO = {
    funcionarioId: 'funcionarios',
    postoId: 'postos',
    clienteId: 'clientes',
    empresaId: 'empresas',
  }
  // Os eventos têm os seus próprios contratantes e fornecedores.
  const COLECAO_NOS_EVENTOS: Record<string, string> = {
    'eventos.clienteId': 'eventos_clientes',
    'terceiros.empresaId': 'terceiros',
    'biometria_eventos.funcionarioId': 'prestadores',
  }
  // Built from the raw documents as collection/id, the same form in which the references are
  // looked up below.
  const existe = new Set(documentos.map(d => `${d.colecao}/${d.id}`))
  const soltos = documentos.flatMap(({ colecao, id, dados }: DocumentoDeExemplo) =>
    Object.entries(COLECAO_DO_CAMPO)
      .map(([campo, alvo]) => {
        // The event meaning is tried first. A clienteId in a collection called eventos_x, or in
        // any document with eventoLocalId, is looked up in eventos_clientes; a funcionarioId in
        // escalas matches no exception and falls back to funcionarios.
        const aparelho = dados.eventoLocalId ? 'eventos' : colecao
        const doEvento = [aparelho, colecao.split('_')[0]].map(nome => COLECAO_NOS_EVENTOS[`${nome}.${campo}`])
        return [campo, doEvento.find(Boolean) ?? alvo] as const
      })
      .filter(([campo, alvo]) => dados[campo] && !existe.has(`${alvo}/${dados[campo]}`))
      .map(([campo]) => `${colecao}/${id}.${campo}`),
  )
  // Each entry names collection, id and field, so a failure shows which reference is broken. Empty
  // fields are not counted as references.
  expect(soltos).toEqual([])
})

test('quem está num posto ainda trabalha na empresa', () => {
  // An assignment whose employee does not exist gives undefined and passes here; the test of
  // references above is the one that catches it.
  const situacao = new Map(de<Funcionario>('funcionarios').map(p => [p.id, p.status]))
  expect(de<Lotacao>('escalas').filter(l => situacao.get(l.funcionarioId) === 'Desligado')).toEqual([])
})

test('de um extrato ao seguinte, o saldo do banco anda o que se pagou, recebeu e transferiu', () => {
  const sessoes = de<SessaoDeConciliacao>('conciliacoes')
  // Com linhas por conciliar, o banco já sabe do que os livros ainda não.
  const seguidas = sessoes.flatMap(({ contaId, pendentes }, i) =>
    sessoes[i - 1]?.contaId === contaId && !pendentes ? [i] : [],
  )
  // Without a fixed number of pairs, the loop below could run zero times and still pass.
  expect(seguidas).toHaveLength(3)
  for (const i of seguidas) {
    const antes = sessoes[i - 1]!
    const depois = sessoes[i]!
    // Movements dated on the day of the closing balance are included. The lower bound is left to
    // movimentosDesde, which receives the start of the later session.
    const movido = movimentosDesde(depois.de!, de)
      .filter(({ contaId, data }) => contaId === depois.contaId && data <= depois.saldoEm!)
      .reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
    // Amounts are whole cents, so equality is exact: 100000 before and -2500 moved must give
    // 97500.
    expect(antes.saldoCentavos! + movido).toBe(depois.saldoCentavos)
  }
})

test('uma sala vem depois das que ela lê', () => {
  const gerar = () => []
  // b waits for nothing, c waits for b and a waits for c, so the result differs from the order in
  // which the keys are written.
  expect(emOrdem({ a: { gerar, depoisDe: ['c'] }, b: { gerar }, c: { gerar, depoisDe: ['b'] } })).toEqual([
    'b',
    'c',
    'a',
  ])
  // Two rooms waiting for each other have no valid order, and this must throw rather than return a
  // partial list.
  expect(() => emOrdem({ a: { gerar, depoisDe: ['b'] }, b: { gerar, depoisDe: ['a'] } })).toThrow('círculo')
})

test('a demonstração abre com tudo gravado, e cada tipo de pessoa entra com a sua conta', async () => {
  const raiz = `orgs/${AMBIENTE_DE_DEMONSTRACAO}`
  // The mock reads the tenant's root document at the moment the passwords are handed over, which
  // lets the test check the order of the steps and not just the final state.
  const guardar = vi.fn(() => servidor.banco.ler(raiz))
  const entradas = await abrirDemonstracao(servidor, HOJE, guardar)
  expect(guardar).toHaveBeenCalledWith(entradas)
  expect(await guardar.mock.results[0]!.value, 'só existe com as senhas guardadas').toBeNull()
  // Documents that share an id end up on one path, so the stored count is compared with the merged
  // list and not with the raw one.
  expect(await servidor.banco.contar(`${raiz}/funcionarios`)).toBe(de('funcionarios').length)
  expect(await servidor.banco.contar(`${raiz}/chaves_contratos`)).toBe(de('contratos').length)
  const papeis: Record<string, string> = {}
  for (const entrada of entradas) {
    // The tablet has no password and renews its session; the others sign in with e-mail and
    // password.
    const { conta, token } =
      'senha' in entrada
        ? await servidor.contas.entrar(entrada.email, entrada.senha, 'teste')
        : await servidor.contas.renovar(entrada.renovacao)
    const dono = await servidor.contas.conferirToken(token)
    const daEquipe = entrada.como === 'equipe'
    // The team account has no profile in any tenant, so the demonstration has to be named for it.
    const quem = await servidor.pessoas.obter(dono, daEquipe ? AMBIENTE_DE_DEMONSTRACAO : undefined)
    // Accounts without a role are recorded by their actor type, which is where portal, contador
    // and pessoa come from below.
    papeis[entrada.como] = quem.ator.role ?? quem.ator.tipo
    expect(conta.isAnonymous).toBe(entrada.como === 'tablet')
    // The team member is a super admin here, yet must still fail the platform check that follows.
    expect(quem.ator.isSuperAdmin).toBe(daEquipe)
    // As entradas da demonstração ficam num arquivo: nenhuma pode abrir a empresa de verdade que mora ao lado.
    expect(cuidaDaPlataforma(quem.ator)).toBe(false)
    // Both outcomes are accepted: a refusal, turned into null, or an answer that carries no
    // tenant.
    const fora = await servidor.pessoas.obter(dono, 'principal').catch(() => null)
    expect(fora?.ambiente ?? '').toBe('')
    fora?.soltar()
    quem.soltar()
  }
  // An exact match, so a new kind of entry fails here until its role is added.
  expect(papeis).toEqual({
    admin: 'Admin',
    rh: 'RH',
    financeiro: 'Financeiro',
    operacoes: 'Operacional',
    supervisor: 'Operacional',
    cliente: 'Cliente',
    colaborador: 'Colaborador',
    posto: 'Colaborador',
    portal: 'portal',
    painel: 'Operacional',
    contador: 'contador',
    equipe: 'pessoa',
    tablet: 'Dispositivo',
  })
})

test('há um limite de gasto em cada situação, e os que se passaram foram noutro mês', () => {
  const { limites = [] } = de<DocumentoDosLimites>('financeiro_config').find(({ id }) => id === 'limites')!
  const teto = { tipo: 'percentual-da-receita', percentual: 80 } as const
  // Added by the test to complete the set of situations; it points to a client id of its own
  // rather than to one of the demonstration limits.
  const semReceita = { id: 'antigo', escopo: 'cliente', alvoId: 'ex-cliente', ...teto } as const
  const situacoesEm = (mes: Mes) =>
    avaliarLimites({
      limites: [...limites, semReceita],
      hoje: HOJE,
      mes,
      postos: de('postos'),
      contratos: de('contratos'),
      faturas: de('faturas'),
      despesas: de('despesas'),
      contasFixas: de('contas_fixas'),
    }).linhas.map(({ situacao }) => situacao)
  const deHoje = situacoesEm(HOJE.slice(0, 7))
  expect(deHoje.filter(passouDoTeto)).toEqual([])
  // The two months together must show every situation in the list, and none outside it.
  expect(new Set([...deHoje, ...situacoesEm(mesDosEstouros(HOJE))])).toEqual(new Set(DA_PIOR_A_MELHOR))
})

test('nos meses fechados, a maioria dos postos se paga, e um dá prejuízo mesmo faturando', () => {
  // The range stops in November 2023, three months before the fixed day.
  const { linhas } = margemPostos({
    de: '2023-06',
    ate: '2023-11',
    postos: de('postos'),
    contratos: de('contratos'),
    faturas: de('faturas'),
    despesas: de('despesas'),
  })
  const noPrejuizo = linhas.filter(({ resultadoPct }) => resultadoPct < 0).map(({ postoId }) => postoId)
  expect(noPrejuizo).toContain(POSTO_NO_PREJUIZO)
  // Strictly less than half: with ten posts, at most four may show a loss.
  expect(noPrejuizo.length).toBeLessThan(linhas.length / 2)
})

test.each(['2023-12', '2024-01', '2024-02'])(
  'a folha de %s, repartida por linhas de trabalho, é a mesma',
  async mes => {
    const contexto = contextoDoAcervo(de, { competencia: mes, empresaId: null, hoje: HOJE })
    // Fixes the split at five parts, whatever number the server would have chosen for this
    // machine.
    vi.spyOn(servidor.trabalhos, 'partesPara').mockReturnValue(5)
    const emLinhas = await calcularMesEmLinhas(contexto, servidor.trabalhos, 'medida')
    // Makes sure there are enough people for the split to mean something before the results are
    // compared.
    expect(emLinhas.pessoas.length).toBeGreaterThan(100)
    expect(emLinhas).toEqual(calcularMesDeUmaVez(contexto))
  },
)
