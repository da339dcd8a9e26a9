import { expect, onTestFinished, test } from 'vitest'
import { SEMPRE } from '../comum/anteriores'
import type { DadosCrus } from '../comum/valores'
import { FioDeTeste } from './canal/fioDeTeste'
import { abrirServidorDosTestes, type PapelDeTeste } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor

const POSTO = 'orgs/alfa/postos/p'
const CONTRATO = 'orgs/alfa/contratos/c'

async function comoQuem(papel: PapelDeTeste, caminho: string) {
  const fio = await FioDeTeste.ligar(servidor.endereco, (await servidor.entrar(papel)).token)
  onTestFinished(() => fio.fechar())
  return (dados: DadosCrus) => fio.gravar({ op: 'atualizar', caminho, dados })
}

test('quem não escreve um campo do posto não muda o que ele vale, nem o que valeu', async () => {
  await banco.gravar(POSTO, { nome: 'Guarita', status: 'Ativo', fechaNoFeriado: false })
  const [rh, operacional] = await Promise.all([comoQuem('RH', POSTO), comoQuem('Operacional', POSTO)])
  await rh({ fechaNoFeriado: true, valeDesde: '2026-12-01' })
  const era = await banco.ler(POSTO)
  const viu = [{ campo: 'fechaNoFeriado', valor: false }]
  for (const dados of [
    { fechaNoFeriado: false, valeDesde: '2026-12-01' },
    { fechaNoFeriado: true, valeDesde: '2026-03-01', viu },
    { fechaNoFeriado: true, valeDesde: SEMPRE, viu },
  ])
    await expect(operacional(dados)).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await banco.ler(POSTO)).toEqual(era)

  await operacional({ municipio: 'Santos', status: 'Inativo', valeDesde: '2026-03-01' })
  expect(await banco.ler(POSTO)).toMatchObject({ status: 'Inativo', fechaNoFeriado: true })
})

test('quem só vê a empresa a que o contrato passou não fica com os meses da outra', async () => {
  await banco.gravar(CONTRATO, { clienteId: 'cliente-1', empresaId: 'a' })
  await banco.atualizar(CONTRATO, { empresaId: 'b', valeDesde: '2026-12-01' })
  await banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['b'] } })
  const [financeiro, admin] = await Promise.all([comoQuem('Financeiro', CONTRATO), comoQuem('Admin', CONTRATO)])
  const frase =
    'Antes de 01/12/2026 este registro era de outra empresa, cliente ou posto, fora dos seus limites. Escolha uma data a partir desse dia.'
  await expect(financeiro({ empresaId: null, valeDesde: '2025-01-01' })).rejects.toMatchObject({
    message: frase,
    details: [{ mensagem: frase }],
  })
  await financeiro({ empresaId: null, valeDesde: '2026-12-01' })
  await financeiro({ empresaId: 'b', valeDesde: '2026-12-01' })
  expect(await banco.ler(CONTRATO)).toMatchObject({
    anteriores: [{ campo: 'empresaId', ate: '2026-11-30', valor: 'a' }],
  })

  await admin({ empresaId: null, valeDesde: '2026-10-01' })
  await admin({ empresaId: 'b', valeDesde: '2026-10-01' })
  expect(await banco.ler(CONTRATO)).toMatchObject({
    anteriores: [{ campo: 'empresaId', ate: '2026-09-30', valor: 'a' }],
  })
})
