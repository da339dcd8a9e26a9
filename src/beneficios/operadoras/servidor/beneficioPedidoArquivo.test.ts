/*
 * Runs one order through its whole life against the test server: assembled, frozen, blocked by a
 * missing delivery place, approved, turned into a file and finally refused to a role without
 * permission. The steps share a single database and a single order, so each expectation depends on
 * the writes and the login made before it.
 */
import { createHash } from 'node:crypto'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { arquivoEmVigor } from '../../pedidos/estados'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'

const servidor = await abrirServidorDosTestes()
/**
 * Writes go straight to the database under the test organisation and are merged, so two calls on
 * config/dp add up instead of the second erasing the first.
 */
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const montar = noServidor<typeof import('../../pedidos/servidor/beneficioPedidoMontar.funcao')>('beneficioPedidoMontar')
const previa = noServidor<typeof import('../../pedidos/servidor/beneficioPedidoPrevia.funcao')>('beneficioPedidoPrevia')
const mover = noServidor<typeof import('../../pedidos/servidor/beneficioPedidoAcao.funcao')>('beneficioPedidoAcao')
const gerar = noServidor<typeof import('./beneficioPedidoArquivo.funcao')>('beneficioPedidoArquivo')
const localDeEntrega = (vrLocalEntrega: string) =>
  gravar('config/dp', { operadorasPorEmpresa: { e1: { vrLocalEntrega } } })

test('o arquivo que não sairia trava o pedido; o do aprovado só sai registrado, e para quem pode', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar('config/dp', { perfis: [{ id: 'dia', nome: 'Dia', vrValorDiaCentavos: 30_00 }] })
  await gravar('funcionarios/ana', {
    nome: 'Ana Lima',
    cpf: '52998224725',
    dataNasc: '1990-01-01',
    status: 'Ativo',
    empresaId: 'e1',
    admissao: '2025-01-01',
    salarioCentavos: 3000_00,
    usaVR: true,
    perfilBeneficioId: 'dia',
  })
  // A 12x36 shift works every other day, which gives 15 days in the 30 of June 2026; at 30_00 a
  // day that makes the 450_00 expected further down.
  await gravar('escalas/ana', {
    funcionarioId: 'ana',
    postoId: 'p',
    status: 'Ativo',
    tipoJornada: '12x36',
    diaBase: '2026-06-01',
  })
  await entrarNoTeste(servidor, 'RH')
  const compra = { competencia: '2026-06', beneficio: 'VR', empresaId: 'e1', operadora: 'vr', forma: 'pix' } as const
  const [pedidoId = ''] = (await montar({ chave: 'uma', ...compra })).ids
  const pedido = async () => (await pedidosDoAmbiente(servidor.banco, AMBIENTE_DE_TESTE).pedido(pedidoId))!
  const arquivos = async () => (await pedido()).arquivos
  // The preview is asked for after freezing, with the delivery place still unset, which is what
  // raises the 'arquivo' block.
  await mover({ pedidoId, linhasVersao: 0, acao: 'congelar' })
  expect((await previa({ pedidoId })).travas).toMatchObject([
    { chave: 'arquivo', destino: { campo: 'vrLocalEntrega' } },
  ])

  await localDeEntrega('MATRIZ')
  expect((await previa({ pedidoId })).travas).toEqual([])
  await expect(gerar({ pedidoId })).rejects.toThrow('O arquivo sai do pedido aprovado.')
  // The approval is written directly instead of going through the action, so this test does not
  // depend on the approval rules. aprovadoEm matters later, when the file in force is looked up.
  await gravar(`beneficios_pedidos/${pedidoId}`, { estado: 'aprovado', aprovadoEm: new Date().toISOString() })
  const { arquivo } = await gerar({ pedidoId })
  const hash = createHash('sha256').update(arquivo!.conteudo).digest('hex')
  const linhaDaPrimeiraPessoa = arquivo!.conteudo.split('\r\n').findIndex(linha => linha.includes('Ana Lima')) + 1
  expect(await arquivos()).toMatchObject([
    { hash, totalCentavos: 450_00, tradutor: 'vr', canal: 'arquivo', linhaDaPrimeiraPessoa },
  ])
  expect(arquivoEmVigor(await pedido(), 'vr')).toMatchObject({ hash })
  // An approval 1 ms ahead of now is later than the recorded file, so that file stops being the
  // one in force.
  const aprovadoDeNovo = { ...(await pedido()), aprovadoEm: new Date(Date.now() + 1).toISOString() }
  expect(arquivoEmVigor(aprovadoDeNovo, 'vr')).toBeUndefined()

  await localDeEntrega('')
  expect(await gerar({ pedidoId })).toMatchObject({ bate: false, arquivo: null })
  // The failed attempt answers with a null file instead of throwing, and the order still holds
  // just the first entry.
  expect(await arquivos()).toHaveLength(1)
  await entrarNoTeste(servidor, 'Operacional')
  await expect(gerar({ pedidoId })).rejects.toMatchObject({ code: 'permission-denied' })
})
