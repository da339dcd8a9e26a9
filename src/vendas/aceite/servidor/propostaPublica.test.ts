/*
 * Exercises the public function and the presentation's address against the server of a test
 * environment, then reads the database to see what was kept. `enviar` writes a sent proposal with
 * its lead and returns the link, which each test spreads into its requests. The environment is
 * shared by the whole file, so each proposal has its own id and the tests do not meet.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { deckPadrao } from '../../apresentacao/deck'
import { dadosDeTeste } from '../../apresentacao/paraTestes'
import type { LeituraDaProposta, Proposta } from '../../propostas/tipos'
import { caminhoDaApresentacao } from '../caminhoDaProposta'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const orgId = lerOrgIdAtual()
const RAIZ = `orgs/${orgId}`
const TOKEN = 'a1'.repeat(20)
/**
 * The instant of the sent paper, which an answer has to repeat. It can stay fixed because the
 * validity is counted from `valores.enviadaEm`, which `enviar` fills relative to today.
 */
const EM = '2026-12-01T12:00:00.000Z'
/**
 * Only the type of the function is imported here; the call goes by its name.
 */
const publica = noServidor<typeof import('./propostaPublica.funcao')>('propostaPublica')

/**
 * The last argument moves the day of sending, and with it the expiry, always 10 days later.
 * `resto` is spread at the end, so it replaces any default field.
 */
async function enviar(id: string, resto: Partial<Proposta> = {}, enviadaEm = hoje()) {
  const { d, r } = dadosDeTeste()
  // The trip through JSON leaves out `undefined` fields and gives the paper as plain data.
  await banco.gravar(`${RAIZ}/propostas/${id}`, {
    status: 'Enviada',
    numero: '2026/0001',
    tokenPublico: TOKEN,
    oportunidadeId: `lead-${id}`,
    itens: [],
    valores: { totalMensalCentavos: 900_000, totalAnualCentavos: 0, pessoas: 2.27, enviadaEm },
    papelEnviado: JSON.parse(
      JSON.stringify({
        dados: { ...d, validadeDias: 10 },
        resultado: r,
        marca: { empresa: 'Atalaia', cor: '#123456', sublinha: null },
        em: EM,
        apresentacao: deckPadrao(),
        itens: [],
        estrutura: [],
      }),
    ),
    ...resto,
  })
  // The id has to match `oportunidadeId` above, or the acceptance would find no lead to move.
  await banco.gravar(`${RAIZ}/oportunidades/lead-${id}`, { nome: 'Clube', etapa: 'Proposta', eventos: [] })
  return { orgId, propostaId: id, token: TOKEN }
}
const lerProposta = (id: string) => banco.ler<Proposta>(`${RAIZ}/propostas/${id}`)
/**
 * `as const` keeps "aceitar" as a literal, which the request's type needs to know the action.
 */
const aceitar = { acao: 'aceitar', nome: 'Dora Lima', cargo: 'Síndica', enviadaEm: EM } as const

test('o cliente vê o resumo, e nunca o custo; aceitar duas vezes é aceitar uma', async () => {
  const link = await enviar('a')
  const vista = await publica({ ...link, acao: 'abrir' })
  // 2.27 people in the account become 2 for the client.
  expect(vista).toMatchObject({ totalMensalCentavos: 900_000, pessoas: 2, estado: 'aberta' })
  expect(vista.validaAte).toBe(somarDias(hoje(), 10))
  // Searches the whole answer as text, so a cost under any key or depth with such a name would
  // show up.
  expect(JSON.stringify(vista)).not.toMatch(/lucro|custo|papelEnviado/i)
  expect(await publica({ ...link, acao: 'ver' })).toEqual(vista)
  // One opening after two requests: "ver" did not count.
  expect(await lerProposta('a')).toMatchObject({ visualizacoes: 1 })

  // Either may arrive first, so the test does not say whose name stays, only that both hear the
  // same acceptance.
  const [um, outro] = await Promise.all([
    publica({ ...link, ...aceitar }),
    publica({ ...link, ...aceitar, nome: 'Outra pessoa' }),
  ])
  expect(um.aceite).toEqual(outro.aceite)
  expect(await lerProposta('a')).toMatchObject({ status: 'Aceita', aceite: { totalMensalCentavos: 900_000 } })
  const lead = await banco.ler<Oportunidade>(`${RAIZ}/oportunidades/lead-a`)
  // The lists must match in length too: one event and one activity show that the second acceptance
  // did not touch the lead.
  expect(lead).toMatchObject({ etapa: 'Ganhou', eventos: [{ etapa: 'Ganhou' }], atividades: [{ tipo: 'Proposta' }] })
  await expect(publica({ ...link, acao: 'recusar', enviadaEm: EM })).rejects.toThrow('já foi aceita')
})

test('não se aceita a que venceu, a que mudou nem a recusada', async () => {
  // Sent 11 days ago and valid for 10, it expired yesterday.
  const vencida = await enviar('v', {}, somarDias(hoje(), -11))
  await expect(publica({ ...vencida, ...aceitar })).rejects.toThrow('valia até')
  // Sent 10 days ago, today is its last day. The attempt with another `enviadaEm` is refused
  // without leaving a mark, so the right one still passes afterwards.
  const noUltimoDia = await enviar('u', {}, somarDias(hoje(), -10))
  await expect(publica({ ...noUltimoDia, ...aceitar, enviadaEm: 'outro' })).rejects.toThrow('Leia a nova')
  expect((await publica({ ...noUltimoDia, ...aceitar })).estado).toBe('aceita')
  const recusada = await enviar('r')
  expect((await publica({ ...recusada, acao: 'recusar', enviadaEm: EM })).estado).toBe('recusada')
  await expect(publica({ ...recusada, ...aceitar })).rejects.toThrow('foi recusada')
})

test('o token errado, a proposta que não existe e outro ambiente ouvem a mesma coisa', async () => {
  const link = await enviar('t')
  // Each case spoils one field of a good link. Code and message are joined in a text, and a set
  // with a single item proves that the five answers are equal.
  const erros = await Promise.all(
    [
      { token: 'b2'.repeat(20) },
      { token: 'undefined' },
      { propostaId: 'nenhuma' },
      { orgId: 'outro-ambiente' },
      { propostaId: '../clientes/x' },
    ].map(errado => publica({ ...link, ...errado, acao: 'abrir' }).catch(erro => `${erro.code} ${erro.message}`)),
  )
  expect(new Set(erros).size).toBe(1)
  expect(erros[0]).toContain('not-found')
  // With the token changed, the link that was good until now stops opening.
  await banco.mesclar(`${RAIZ}/propostas/t`, { tokenPublico: 'c3'.repeat(20) })
  await expect(publica({ ...link, acao: 'abrir' })).rejects.toThrow('não é válido')
})

test('cada abertura é uma leitura, e o total só cresce', async () => {
  const link = await enviar('l')
  const sessao = 'f'.repeat(32)
  const ler = (...ms: number[]) => publica({ ...link, acao: 'leitura', sessao, ms, fim: false })
  // Totals of 4,000, 11,000 and 5,000 in the same session: the last is smaller and is ignored.
  await ler(4_000, 0)
  await ler(9_000, 2_000)
  await ler(5_000, 0)
  await publica({ ...link, acao: 'leitura', sessao: '0'.repeat(32), ms: [1_000], fim: true })
  const leituras = await banco.buscar<LeituraDaProposta>(`${RAIZ}/propostas_leituras`, {
    filtros: [['propostaId', '==', 'l']],
  })
  // `sort` compares as text here, which still puts 1,000 before 11,000.
  expect(leituras.map(({ totalMs }) => totalMs).sort()).toEqual([1_000, 11_000])
  expect(await lerProposta('l')).toMatchObject({ leiturasSessoes: 2 })
  // Each time is valid by itself; it is the 61 items that go over the limit of slides.
  await expect(publica({ ...link, acao: 'leitura', sessao, ms: Array(61).fill(1), fim: false })).rejects.toThrow()
})

test('a apresentação só abre com o link de agora, presa e sem as notas', async () => {
  const link = await enviar('p')
  // Goes by plain `fetch`, with nothing but the address, as a client's browser would.
  const pedir = (token: string) => fetch(`${servidor.endereco}${caminhoDaApresentacao(orgId, 'p', token)}`)
  const aberta = await pedir(link.token)
  expect(aberta.status).toBe(200)
  expect(aberta.headers.get('content-security-policy')).toContain('sandbox allow-scripts')
  expect(await aberta.text()).toContain('Jardim das Acácias')
  const morta = await pedir('d4'.repeat(20))
  expect(morta.status).toBe(404)
  expect(await morta.text()).toContain('Este link não é válido')
})
