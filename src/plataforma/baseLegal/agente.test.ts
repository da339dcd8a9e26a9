/*
 * Drives the reading agent end to end against a local HTTP server that plays the language model
 * and a `chamar` stub that plays the web. The first test edits `paginas`, calls `ler`, and looks
 * at the outcome recorded for one page, at the questions the model received and at the proposals
 * left to check. Those records build up across calls, so the order of steps inside that test
 * matters. The second test checks `errosDaOrigem` on its own.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { formularioDaPublicacao } from './formularioDePublicacao'
import type { ExecucaoDoAgente, LeituraDaFonte } from './leitura'
import { errosDaOrigem } from './pedidoDePublicacao'
import { lerAsFontes } from './servidor/lerAsFontes'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor

const TRECHO = 'O salário mínimo é de R$ 1.700,00 a partir de 1º de janeiro de 2027.'
const perguntas: string[] = []
const modelo = createServer(async (pedido, resposta) => {
  let corpo = ''
  for await (const parte of pedido) corpo += parte
  perguntas.push(JSON.parse(corpo).messages[0].content)
  const proposta = {
    chave: 'folha.salario_minimo',
    valorTexto: 'R$ 1.700,00 (mil e setecentos reais)',
    inicio: '2027-01-01',
    fim: null,
    norma: 'Decreto novo',
    dispositivo: 'art. 1º',
    trecho: TRECHO,
    confianca: 'alta',
  }
  // Its excerpt isn't on the page, so this proposal has to be dropped even though its key is a
  // real one.
  const inventada = { ...proposta, trecho: 'O salário mínimo é de R$ 9.999,00.' }
  // The JSON comes wrapped in prose, as a model may answer, and the third proposal uses a name
  // that plain objects inherit; one proposal out of three should survive.
  const text = `Aqui está: ${JSON.stringify([proposta, inventada, { ...proposta, chave: 'constructor' }])}`
  const usage = { input_tokens: 500, output_tokens: 80 }
  resposta.setHeader('content-type', 'application/json')
  resposta.end(JSON.stringify({ content: [{ type: 'text', text }], stop_reason: 'end_turn', usage }))
})
// Port 0 lets the system pick a free port, so the address below can be built only after this wait.
await new Promise<void>(pronto => modelo.listen(0, '127.0.0.1', pronto))
afterAll(() => modelo.close())
const COM_MODELO = {
  IA_CHAVE: 'k',
  IA_MODELO: 'm',
  IA_ENDERECO: `http://127.0.0.1:${(modelo.address() as AddressInfo).port}`,
}

const PAGINA = 'https://www.gov.br/trabalho/minimo'
const paginas: Record<string, { status?: number; html?: string; desvio?: string }> = {}
const chamadas: string[] = []

const execucoesVistas = new Set<string>()

async function ler(variaveis: Record<string, string> = COM_MODELO) {
  const saida = {
    chamar: async (url: string) => {
      chamadas.push(url)
      // An address missing from `paginas` answers 404.
      const { status = 200, html = '', desvio } = paginas[url] ?? { status: 404 }
      return { status, headers: { 'content-type': 'text/html' }, corpo: Buffer.from(html), ...(desvio && { desvio }) }
    },
  }
  const registro = { info() {}, error() {} }
  await lerAsFontes({ banco, saida, registro, ajustes: { variaveis } } as unknown as Meios)
  const execucoes = await banco.buscar<ExecucaoDoAgente>('fiscal_global_execucoes')
  // The run just made is the one whose id hasn't been seen; without the set, an older run could be
  // taken for it.
  const [nova] = execucoes.filter(({ id }) => !execucoesVistas.has(id))
  execucoesVistas.add(nova!.id)
  return nova!.fontes.find(({ url }) => url === PAGINA)?.situacao
}
const aConferir = () => banco.buscar<LeituraDaFonte>('fiscal_global_extracoes')

test('o agente só lê o que mudou nas páginas do mapa, e o que propõe tem de estar escrito nelas', async () => {
  await banco.gravar('fiscal_global_fontes/trabalho', {
    host: 'www.gov.br',
    prefixo: '/trabalho/minimo',
    nivel: 'oficial_do_orgao',
    orgao: 'Ministério do Trabalho',
    vinculoProvado: null,
  })
  const comLinhas = (...linhas: string[]) => linhas.map(linha => `<p>${linha}</p>`).join('')
  paginas[PAGINA] = { html: comLinhas('Salário mínimo', 'O salário mínimo é de R$ 1.621,00.') }
  // The first sight of a page already counts as unchanged, so the model isn't asked.
  expect([await ler(), await ler()]).toEqual(['sem_mudanca', 'sem_mudanca'])
  expect([perguntas.length, chamadas.every(url => url === PAGINA)]).toEqual([0, true])

  paginas[PAGINA] = { html: `<script>1</script>${comLinhas('Salário mínimo', TRECHO)}` }
  // Sem o modelo, a mudança fica por ler.
  expect(await ler({})).toBe('sem_ia')
  expect(await ler()).toBe('extraido')
  expect(perguntas).toHaveLength(1)
  const [leitura, ...outras] = await aConferir()
  expect(outras).toEqual([])
  expect(leitura).toMatchObject({
    situacao: 'a_conferir',
    propostas: [{ chave: 'folha.salario_minimo', alertas: expect.arrayContaining(['fonte_unica']) }],
  })
  expect(leitura!.propostas).toHaveLength(1)
  expect(await ler()).toBe('sem_mudanca')

  // The redirect is refused, and its target must not show up among the addresses fetched.
  paginas[PAGINA] = { status: 302, desvio: 'https://outro.example/' }
  expect(await ler()).toBe('recusado')
  expect(chamadas).not.toContain('https://outro.example/')

  const form = formularioDaPublicacao(leitura!, leitura!.propostas[0]!, 0, '2026-12-28')
  expect(form).toMatchObject({ valorTexto: 'R$ 1.700,00', inicio: '2027-01-01', url1: PAGINA, dimsFixas: true })
  // The bracketed note holds a digit, so it stays; the words-only note above was cut.
  const comNumero = { ...leitura!.propostas[0]!, valorTexto: '7,5% (faixa 1)' }
  expect(formularioDaPublicacao(null, comNumero, 0, '2026-12-28').valorTexto).toBe('7,5% (faixa 1)')
})

test.each([
  ['host', { host: 'localhost' }],
  ['host', { host: 'gov.br/x' }],
  ['prefixo', { prefixo: '/../admin' }],
  ['vinculoProvado', { nivel: 'oficial_hospedado_por_terceiro' }],
] as const)('uma origem com "%s" errado não entra no mapa: %o', (campo, mudanca) => {
  const certa = { host: 'www.gov.br', prefixo: '/', nivel: 'auxiliar', orgao: 'Receita', vinculoProvado: null } as const
  // The base case must pass, so that the error below can come only from the change in the row.
  expect(Object.values(errosDaOrigem(certa)).some(Boolean)).toBe(false)
  expect(errosDaOrigem({ ...certa, ...mudanca })[campo]).toBeTruthy()
})
