import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { ATUALIZACOES, type AtualizacaoDaLei, esperaDecisao } from '@/contador/atualizacoes/atualizacao'
import { admitir, criarConta, ligarACentral, vincularContador } from '@/contador/paraTestes'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import type { PedidoDePublicacao } from './pedidoDePublicacao'
import { levarAtualizacoes } from './servidor/levarAtualizacoes'
import { textoDaPropagacao } from './textosDaBase'
import type { PublicacaoNaBase } from './tipos'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const CHAVE = 'retencao.csrf.aliquota_total'
const JUSTIFICATIVA = 'O contrato desta empresa tem liminar.'

async function entrar({ email, senha }: { email: string; senha: string }) {
  const { nuvem } = new PaginaDeTeste(servidor.endereco, { privada: true })
  onTestFinished(() => nuvem.fechar())
  await nuvem.autenticacao.entrar(email, senha)
  return nuvem
}

const proprio = (empresaId: string, campos: Partial<ValorDoContador> = {}) => ({
  empresaId,
  chave: CHAVE,
  dimensoes: {},
  escopo: { tipo: 'cnpj', id: empresaId },
  valor: 10_000,
  unidade: 'percentual',
  vigencia: { inicio: '2026-01-01', fim: null },
  situacao: 'publicado',
  seq: 1,
  publicadoEm: '2026-01-01T12:00:00.000Z',
  ...campos,
})

test('a lei que muda pergunta a cada contador que tem um valor próprio, e só a ele; desfeita, deixa de perguntar', async () => {
  for (const orgId of ['aurora', 'boreal', 'sem-central']) {
    await banco.gravar(`orgs/${orgId}`, { nome: orgId })
    if (orgId !== 'sem-central') await ligarACentral(servidor, orgId)
    await banco.gravar(`orgs/${orgId}/contabil_valores/do-sul`, proprio('sul'))
    await banco.gravar(`orgs/${orgId}/contabil_valores/herdado`, proprio('norte', { origem: 'herdado' }))
    await banco.gravar(`orgs/${orgId}/contabil_valores/outro`, proprio('leste', { chave: 'cnpj.fpas' }))
  }
  const equipe = await entrar(await criarConta(servidor, 'equipe@plataforma.example', { equipe: true }))
  const inicio = somarDias(hoje(), 30)
  const pedido: PedidoDePublicacao = {
    chave: CHAVE,
    dimensoes: {},
    valor: 46_500,
    vigencia: { inicio, fim: null },
    fontes: [],
    base_legal: [{ norma: 'Lei nova', dispositivo: 'art. 1º' }],
    efeitoImediato: false,
    degrau: 'ficticio',
    ambientesDoDegrau: ['aurora', 'sem-central'],
    confirmacao: 'PUBLICAR',
    extracaoId: null,
    indice: null,
    noLugarDe: null,
  }
  await noServidor<typeof import('./servidor/publicarNaBaseGlobal.funcao')>('publicarNaBaseGlobal', { nuvem: equipe })({
    pedido,
  })
  const publicacao = async () => (await banco.buscar<PublicacaoNaBase>('fiscal_global_publicacoes'))[0]!
  const perguntas = async () => {
    await servidor.gatilhos.esperar()
    const deCada = ['aurora', 'boreal', 'sem-central'].map(async orgId =>
      (await banco.buscar<AtualizacaoDaLei>(`orgs/${orgId}/${ATUALIZACOES}`)).map(um => [um.empresaId, um.situacao]),
    )
    return Promise.all(deCada)
  }
  expect(await perguntas()).toEqual([[['sul', 'esperando']], [], []])
  const { id: publicacaoId, atualizacoes } = await publicacao()
  expect(textoDaPropagacao(atualizacoes)).toBe('Chegou aos clientes: 1 atualização em 1 cliente')

  const mudar = noServidor<typeof import('./servidor/mudarPublicacaoGlobal.funcao')>('mudarPublicacaoGlobal', {
    nuvem: equipe,
  })
  const avancar = (degrau: 'piloto' | 'todos', ambientesDoDegrau: string[] = []) =>
    mudar({ acao: 'avancar', publicacaoId, degrau, ambientesDoDegrau, confirmacao: 'PASSAR' })
  await avancar('piloto', ['boreal'])
  expect(await perguntas()).toEqual([[['sul', 'retirada']], [['sul', 'esperando']], []])
  await avancar('todos')
  expect(await perguntas()).toEqual([[['sul', 'esperando']], [['sul', 'esperando']], []])

  const rita = await entrar(await vincularContador(servidor, 'aurora', { empresas: ['sul'] }))
  await admitir(servidor, rita, 'aurora')
  const manter = noServidor<typeof import('@/contador/atualizacoes/servidor/contabilManterValor.funcao')>(
    'contabilManterValor',
    { nuvem: rita },
  )
  const daPergunta = { orgId: 'aurora', atualizacaoId: `${publicacaoId}_sul` }
  await expect(manter({ ...daPergunta, justificativa: 'ok' })).rejects.toThrow('Pelo menos')
  await manter({ ...daPergunta, justificativa: JUSTIFICATIVA })

  await mudar({ acao: 'desfazer', publicacaoId, motivo: 'Era outra lei.', confirmacao: 'DESFAZER' })
  expect(await perguntas()).toEqual([[['sul', 'mantida']], [['sul', 'retirada']], []])
  // Um gatilho pode rodar de novo, e atrasado.
  await levarAtualizacoes(servidor, publicacaoId)
  expect(await perguntas()).toEqual([[['sul', 'mantida']], [['sul', 'retirada']], []])
})

test('quem já publicou outro valor, ou tirou o seu, não é perguntado', () => {
  const pergunta = {
    chave: CHAVE,
    dimensoes: {},
    situacao: 'esperando',
    criadaEm: '2026-06-01T12:00:00.000Z',
    vigencia: { inicio: '2026-07-01', fim: null },
  } as AtualizacaoDaLei
  const com = (...valores: object[]) => esperaDecisao(pergunta, valores as ValorDoContador[])
  expect(com(proprio('sul'))).toBe(true)
  expect(com(proprio('sul', { publicadoEm: '2026-06-02T12:00:00.000Z' }))).toBe(false)
  expect(com(proprio('sul', { vigencia: { inicio: '2026-01-01', fim: '2026-06-30' } }))).toBe(false)
  expect(com(proprio('sul', { dimensoes: { municipio_ibge: '3304557' } }))).toBe(false)
  expect(com()).toBe(false)
})

test.each([
  ['repetindo', 3, 2, ['um'], '3 atualizações em 2 clientes; 1 cliente falhou e é tentado de novo a cada 15 minutos'],
  [
    'repetindo',
    1,
    1,
    ['um', 'dois'],
    '1 atualização em 1 cliente; 2 clientes falharam e são tentados de novo a cada 15 minutos',
  ],
  ['andando', -1, Number.NaN, [], 'Levando aos clientes com a Central… (0 atualizações em 0 clientes até agora)'],
] as const)('a propagação "%s"', (situacao, geradas, ambientes, faltam, frase) =>
  expect(textoDaPropagacao({ situacao, geradas, ambientes, faltam: [...faltam] })).toBe(frase),
)
