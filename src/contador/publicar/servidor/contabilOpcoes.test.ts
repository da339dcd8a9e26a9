/*
 * Exercises the options function through a test server and an accountant's own session. A single
 * test seeds contracts of two companies, signs in an assistant of one of them, and then changes
 * the stored data and asks again. The steps build on one another: the first answer needs the
 * company in production, and the later changes stay in place until the end.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { servicosFiscaisPadrao } from '@/faturamento/fiscal/padrao'
import { admitir, ligarACentral, vincularContador } from '../../paraTestes'

const servidor = await abrirServidorDosTestes()

test('o contador recebe só os nomes dos contratos da sua empresa, e nada da outra', async () => {
  const orgId = 'opcoes'
  const servico = servicosFiscaisPadrao[0]!
  const contrato = { status: 'Ativo', clienteId: 'k', valorMensalCentavos: 1_000_000, vigenciaInicio: '2020-01-01' }
  // The sending day is set to today's day of the month, so contract a has a note coming out today
  // whenever the test runs.
  const faturaHoje = { calendarioFaturamento: { diaEnvio: Number(hoje().slice(8)) }, fiscal: { servicoId: servico.id } }
  // Contract a belongs to sul and b to norte; b must not show up in the answer for sul.
  for (const [caminho, dados] of Object.entries({
    'empresas/sul': { regimeTributario: 'presumido', fiscal: { ambiente: 'producao' } },
    'clientes/k': { nome: 'Hospital' },
    'contratos/a': {
      ...contrato,
      ...faturaHoje,
      enderecos: [{ cidade: 'Niterói', uf: 'RJ' }],
      numero: 'CT-1',
      empresaId: 'sul',
    },
    'contratos/b': { ...contrato, numero: 'CT-2', empresaId: 'norte' },
  }))
    await servidor.banco.semGatilhos().gravar(`orgs/${orgId}/${caminho}`, dados)
  await ligarACentral(servidor, orgId)
  await vincularContador(servidor, orgId, { empresas: ['norte'] })
  const { email, senha } = await vincularContador(servidor, orgId, { empresas: ['sul'], perfil: 'assistente' })
  const { nuvem } = new PaginaDeTeste(servidor.endereco, { privada: true })
  onTestFinished(() => nuvem.fechar())
  await nuvem.autenticacao.entrar(email, senha)
  await admitir(servidor, nuvem, orgId)
  const pedir = noServidor<typeof import('./contabilOpcoes.funcao')>('contabilOpcoes', { nuvem })

  const { contratos, ...resto } = await pedir({ orgId, empresaId: 'sul' })
  expect(contratos).toEqual([
    { id: 'a', nome: 'CT-1', cliente: 'Hospital', ativo: true, servicoId: servico.id, faturaNoMes: true },
  ])
  // An assistant is linked to sul and centralOrfa is still true: a link with that profile does not
  // make anyone responsible for the company.
  expect(resto).toMatchObject({
    aConfirmarHoje: [`O serviço "${servico.nome}"`, 'O município Niterói/RJ', 'A configuração do IBS/CBS'],
    centralOrfa: true,
  })
  // Outside production the list comes back empty, although the same note still comes out today.
  await servidor.banco.semGatilhos().atualizar(`orgs/${orgId}/empresas/sul`, { 'fiscal.ambiente': 'homologacao' })
  expect((await pedir({ orgId, empresaId: 'sul' })).aConfirmarHoje).toEqual([])
  const encerrado = { contratoId: 'a', tipo: 'concluido', quando: '2024-05-10T12:00:00.000Z' }
  await servidor.banco.semGatilhos().gravar(`orgs/${orgId}/contratos_encerramentos/a`, encerrado)
  // A contract that ended in 2024 stays in the list, but no longer bills in the current month.
  expect((await pedir({ orgId, empresaId: 'sul' })).contratos).toMatchObject([{ id: 'a', faturaNoMes: false }])
  await expect(pedir({ orgId, empresaId: 'norte' })).rejects.toMatchObject({ code: 'permission-denied' })
})
