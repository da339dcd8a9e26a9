// @vitest-environment happy-dom

import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { ouvir } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarComo } from '@nuvem/cliente/paraTestes'
import type { DadosCrus } from '@nuvem/comum/valores'
import { Lote } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import { SincronizadorDaBase } from '@/data/base/SincronizadorDaBase'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { ligarAmbiente } from '@/sessao/ambiente'
import { lerAtorAtual } from '@/sessao/atual'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { caminhoDoPerfil } from '@/shell/inicio/quemEntrou'
import { calcularMes } from '../calculo/calcularMes'
import { calcularPessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { buscasDaFolha } from '../calculo/registrosDaFolha'
import { checkupDoMes } from './checkupDoMes'
import { lerPrimeiras } from './primeirasDeAntes'
import { usePrevia } from './usePrevia'

const programa = { versao: 'index-um.js' }
vi.mock('@/shell/sessao/versao', async real => ({ ...(await real()), versaoDaPagina: () => programa.versao }))
vi.mock('../calculo/pessoaDaPrevia', async real => {
  const modulo = await real<typeof import('../calculo/pessoaDaPrevia')>()
  return { ...modulo, calcularPessoaDaPrevia: vi.fn(modulo.calcularPessoaDaPrevia) }
})
vi.mock('./checkupDoMes', async real => {
  const modulo = await real<typeof import('./checkupDoMes')>()
  return { ...modulo, checkupDoMes: vi.fn(modulo.checkupDoMes) }
})

const RODADAS = Number(process.env.ACASOS ?? 200) / 10
const MES = '2026-11'
const INSS_NOVO = 'inss-novo'
let publicada = false
const noDia = (dia: string) => new Date(`${dia}T15:00:00Z`)
vi.useFakeTimers({ toFake: ['Date'], now: noDia('2026-11-29') })
afterAll(() => vi.useRealTimers())

const { banco, ...servidor } = await abrirServidorDosTestes()
const noAmbiente = (colecao: string, id: string) => `orgs/${AMBIENTE_DE_TESTE}/${colecao}/${id}`

interface Exemplo {
  colecao: string
  id: string
  dados: DadosCrus
}

/** Algumas pessoas da demonstração, com tudo o que a folha lê delas. */
async function exemplosDaFolha(): Promise<Exemplo[]> {
  const DO_PONTO = ['pontos', 'ocorrencias', 'frequencia_ajustes', 'ferias', 'turnos']
  const colecoes = new Set([...Object.values(buscasDaFolha(MES)).map(({ colecao }) => colecao), ...DO_PONTO])
  const todos = (await demonstracaoDe('2026-11-30')).filter(({ colecao }) => colecoes.has(colecao))
  const fichas = new Set(todos.flatMap(({ colecao, id }) => (colecao === 'funcionarios' ? id : [])))
  const pessoas = new Set<unknown>([...fichas].filter((_, i) => i % 12 === 0))
  const exemplos = new Map<string, Exemplo>()
  for (const { colecao, id, dados } of todos) {
    const dono = colecao === 'funcionarios' ? id : (dados.funcionarioId ?? (dados.linha as DadosCrus)?.funcionarioId)
    if (dono && !pessoas.has(dono)) continue
    const antes = exemplos.get(`${colecao}/${id}`)?.dados
    exemplos.set(`${colecao}/${id}`, { colecao, id, dados: { ...antes, ...dados } })
  }
  const ficaram = [...exemplos.values()]
  // A folha e o adiantamento de um mês têm o mesmo id.
  const linhasDe = ({ colecao, id }: Exemplo) =>
    ficaram.filter(outro => outro.colecao === `${colecao}_linhas` && outro.dados.registroId === id)
  for (const exemplo of ficaram)
    if (exemplo.dados.linhasGuardadas) Object.assign(exemplo.dados.linhasGuardadas, { total: linhasDe(exemplo).length })
  return ficaram
}

const exemplos = await exemplosDaFolha()
for (let i = 0; i < exemplos.length; i += 500) {
  const lote = new Lote()
  for (const { colecao, id, dados } of exemplos.slice(i, i + 500)) lote.mesclar(noAmbiente(colecao, id), dados)
  await banco.semGatilhos().escrever(lote)
}

const pagina = await entrarComo({ banco, ...servidor }, 'RH')
afterAll(() => pagina.fechar())

const ComQuemEntrou = ({ children }: { children: ReactNode }) => useAuth().ator && children
const dentro = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <SincronizadorDaBase />
    <ComQuemEntrou>{children}</ComQuemEntrou>
  </AuthProvider>
)

/** Abre a Pré-folha numa página nova deste aparelho: quantas contas fez, e se deram o mesmo que fazer todas. */
async function reabrir() {
  ligarAmbiente('')
  await pagina.recarregar()
  usarNuvem(pagina.nuvem)
  vi.mocked(calcularPessoaDaPrevia).mockClear()
  vi.mocked(checkupDoMes).mockClear()
  let deAntes = 0
  const ver = () => {
    const tela = usePrevia(MES, '')
    if (!tela.previa) deAntes = tela.primeirasDeAntes.length
    return tela
  }
  const { result, unmount } = renderHook(ver, { wrapper: dentro })
  await waitFor(() => {
    expect(result.current?.erro).toBeNull()
    expect(result.current.previa).toMatchObject({ carregando: false, checkup: {} })
    const { linhas } = result.current.previa!.contexto.baseLegal
    expect(linhas.filter(({ linhaId }) => linhaId === INSS_NOVO)).toHaveLength(publicada ? 1 : 0)
  })
  const contas = vi.mocked(calcularPessoaDaPrevia).mock.calls.length
  const conferido = vi.mocked(checkupDoMes).mock.calls.length > 0
  const { contexto, pessoas, saidas, deFora, falhas, checkup } = result.current.previa!
  unmount()
  const deNovo = await calcularMes(contexto)
  expect({ pessoas, saidas, deFora, falhas }).toEqual(deNovo)
  expect(checkup).toEqual(await checkupDoMes(contexto, deNovo))
  return { contas, deAntes, conferido, todas: pessoas.length + saidas.length }
}

const mudar = (colecao: string, id: string, dados: object) => banco.mesclar(noAmbiente(colecao, id), dados)
const umDe = (colecao: string) => exemplos.find(exemplo => exemplo.colecao === colecao)!.id
const batidaDoMes = exemplos.find(({ colecao, dados }) => colecao === 'pontos' && `${dados.data}`.startsWith(MES))!.id

async function publicarInss() {
  const valor = { teto_centavos: 1_000_000, faixas: [{ ate_centavos: 1_000_000, aliquota: 100_000 }] }
  await banco.gravar(`fiscal_global_valores/${INSS_NOVO}`, {
    chave: 'folha.inss_empregado.tabela',
    unidade: 'tabela',
    valor,
    escopo: { tipo: 'global', id: null },
    situacao: 'confirmado',
    entraNoCalculo: true,
    base_legal: [],
    fontes: [],
    vigencia: { inicio: `${MES}-01`, fim: null, inicio_conferido: true, vale_sem_confirmacao_desde: null },
  })
  publicada = true
}

test('com a página fechada, só se refaz a conta de quem mudou', async () => {
  await reabrir()
  const mudancas: [oQue: string, contas: number | 'todas', mudar: () => unknown][] = [
    ['nada', 0, () => {}],
    [
      'um aumento',
      1,
      () => mudar('funcionarios', umDe('funcionarios'), { salarioCentavos: 4321_00, valeDesde: `${MES}-01` }),
    ],
    ['uma batida apagada', 1, () => banco.apagar(noAmbiente('pontos', batidaDoMes))],
    ['outro posto', 1, () => mudar('escalas', umDe('escalas'), { postoId: umDe('postos') })],
    ['a conferência de um posto', 0, () => mudar('folha_liberacoes', 'l', { competencia: MES, postoId: 'p' })],
    ['um acordo', 'todas', () => mudar('instrumentos', umDe('instrumentos'), { titulo: 'Outro' })],
    ['um mês fechado', 'todas', () => mudar('folhas_fechadas', umDe('folhas_fechadas'), { apuradoAte: '2026-09-28' })],
    ['a base legal', 'todas', publicarInss],
    ['o dia', 'todas', () => vi.setSystemTime(noDia('2026-11-30'))],
    ['o programa', 'todas', () => Object.assign(programa, { versao: 'index-dois.js' })],
    [
      'o que a pessoa pode ver',
      'todas',
      () => mudar('usuarios', servidor.uids.RH, { permissoes: { empresasPermitidas: ['empresa-servicos'] } }),
    ],
    ['o que volta a poder ver', 'todas', () => mudar('usuarios', servidor.uids.RH, { permissoes: null })],
  ]
  const feitas: [string, number | 'todas'][] = []
  const semAsDeAntes: string[] = []
  const semConferir: string[] = []
  for (const [oQue, , mudar] of mudancas) {
    await mudar()
    const { contas, todas, deAntes, conferido } = await reabrir()
    if (!deAntes) semAsDeAntes.push(oQue)
    if (!conferido) semConferir.push(oQue)
    feitas.push([oQue, contas === todas ? 'todas' : contas])
  }
  expect(feitas).toEqual(mudancas.map(([oQue, contas]) => [oQue, contas]))
  expect(semConferir).toEqual(['nada'])
  // Enquanto se confere, a lista mostra a última conta, mas nunca a quem via outra coisa.
  expect(semAsDeAntes).toEqual(['o programa', 'o que a pessoa pode ver', 'o que volta a poder ver'])
})

test('quem já pode menos não recebe as de antes, ainda que a página só o saiba depois', async () => {
  await reabrir()
  const lembrado = lerAtorAtual()!
  const deAntes = () => lerPrimeiras({ ambiente: AMBIENTE_DE_TESTE, nome: `folha ${MES} , primeiras` }, lembrado)
  expect(await deAntes()).not.toHaveLength(0)
  await mudar('usuarios', servidor.uids.RH, { permissoes: { acoes: { dpParametros: false } } })
  const soube = vi.fn()
  onTestFinished(ouvir(caminhoDoPerfil(lembrado.uid), soube))
  await waitFor(() => expect(soube.mock.lastCall?.[0].data().permissoes).toMatchObject({ acoes: {} }))
  expect(await deAntes()).toHaveLength(0)
})

test('qualquer mudança feita com a página fechada dá o mesmo que fazer todas as contas', {
  timeout: 600_000,
}, async () => {
  const LIGAM = /^(linha|linhasGuardadas|registroId|versao|competencia|funcionarioId|ano|anteriores)$/
  const colecoes = [...new Set(exemplos.map(({ colecao }) => colecao))]
  for (let rodada = 0; rodada < RODADAS; rodada++) {
    const sorteio = criarSorteio(`rodada ${rodada}`)
    const daColecao = exemplos.filter(({ colecao }) => colecao === colecoes[rodada % colecoes.length])
    const { colecao, id, dados } = sorteio.um(daColecao)
    const campo = sorteio.um(Object.keys(dados).filter(nome => !LIGAM.test(nome)))
    const deOutro = sorteio.um(daColecao).dados[campo] ?? null
    const apagado = rodada % 4 === 3 && !dados.registroId && !dados.linhasGuardadas
    if (apagado) await banco.apagar(noAmbiente(colecao, id))
    else await mudar(colecao, id, { [campo]: typeof deOutro === 'number' ? deOutro + 1 : deOutro })
    await reabrir()
    if (apagado) await mudar(colecao, id, dados)
  }
})
