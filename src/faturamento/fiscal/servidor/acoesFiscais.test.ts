/*
 * Sends fiscal requests to a test server as two people, Admin and Financeiro, and checks the
 * replies, the refusals and what stays stored. Both pages and the database are shared by all the
 * tests, so order counts: the last test expects no token saved yet, which holds because the
 * earlier attempts to save one are refused.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { certificadoGuardado } from '@/data/servidor/governo/certificado'
import { certificadoDeTeste } from '@/esocial/servidor/governo/paraTestes'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const CNPJ = '11222333000181'
const A1 = certificadoDeTeste(CNPJ)
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const [admin, financeiro] = await Promise.all([abrirPagina(servidor, 'Admin'), abrirPagina(servidor, 'Financeiro')])
afterAll(() => Promise.all([admin.fechar(), financeiro.fechar()]))

/**
 * Goes as Admin to nfseAcao unless told otherwise; the cast lets a test send any plain object.
 */
const pedir = (pedido: object, { nuvem } = admin, funcao = 'nfseAcao') => noServidor(funcao, { nuvem })(pedido as never)
/**
 * The default provider keeps a company out of the intermediary's list, which takes only 'focus'.
 */
const criarEmpresa = (id: string, provedor = 'nacional') =>
  banco.semGatilhos().gravar(`${RAIZ}/empresas/${id}`, { nome: id, cnpj: CNPJ, fiscal: { provedor } })
const naEmpresa = async (id: string) => (await banco.ler<Empresa>(`${RAIZ}/empresas/${id}`))?.certificadoFiscal

// Company 'a' is not created here: the refusal comes from the person's role, before any company is
// looked up.
test.each([
  { acao: 'enviarCertificado', empresaId: 'a', ...A1 },
  { acao: 'apagarCertificado', empresaId: 'a' },
  { acao: 'guardarToken', tipo: 'master', token: 'um-token-comprido' },
  { acao: 'regerarSegredo' },
])('o Financeiro não pode $acao', pedido => expect(pedir(pedido, financeiro)).rejects.toThrow('Só o administrador'))

test('o token vale para todas as empresas: não o troca quem só administra uma', async () => {
  // Called with no ids it writes an empty list, which lifts the limit again; the later tests need
  // Admin unrestricted.
  const limitar = (...empresasPermitidas: string[]) =>
    banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Admin}`, { permissoes: { empresasPermitidas } })
  await limitar('a')
  for (const pedido of [
    { acao: 'guardarToken', tipo: 'master', token: 'um-token-comprido' },
    { acao: 'regerarSegredo' },
  ])
    await expect(pedir(pedido)).rejects.toThrow('vale para todas as empresas')
  await limitar()
})

test.each([
  ['nfseAcao', 'esocial_config', 'falso', false],
  ['esocialAcao', 'esocial_config', 'producao', true],
  ['nfseAcao', 'reinf_config', 'restrita', true],
])('o A1 enviado por %s, com %s em %s, sai da nota; fica no cofre: %s', async (funcao, colecao, ambiente, mantido) => {
  // The environment's name doubles as the company id, so each row works on a company and a
  // certificate of its own.
  const empresaId = ambiente
  await criarEmpresa(empresaId)
  await banco.semGatilhos().gravar(`${RAIZ}/${colecao}/${empresaId}`, { ambiente })
  await pedir({ acao: 'enviarCertificado', empresaId, ...A1 }, admin, funcao)
  expect(await naEmpresa(empresaId)).toEqual({ titular: 'Empresa', cnpj: CNPJ, validade: '2045-01-01' })
  // The removal goes through nfseAcao in every row, even where esocialAcao did the sending. The
  // company's fiscal certificate field must go in all three, while the vault copy goes only in the
  // 'falso' row.
  expect(await pedir({ acao: 'apagarCertificado', empresaId })).toEqual({ mantidoPeloEsocial: mantido })
  expect(await naEmpresa(empresaId)).toBeUndefined()
  expect(!!(await certificadoGuardado(servidor, AMBIENTE_DE_TESTE, empresaId))).toBe(mantido)
})

test('do token só voltam os quatro últimos, e nada finge estar cadastrado no intermediário', async () => {
  // Has to come before a token is saved, since the refusal depends on there being no account in
  // the vault.
  await expect(pedir({ acao: 'regerarSegredo' })).rejects.toThrow('Guarde antes o Token Master')
  await expect(pedir({ acao: 'guardarToken', tipo: 'master', token: 'abcd' })).rejects.toThrow('não parece um token')
  await pedir({ acao: 'guardarToken', tipo: 'master', token: 'segredo-da-conta-9876' })
  // Financeiro may read the status, though not change it. No company uses 'focus' at this point,
  // so the reply carries no `problema`.
  expect(await pedir({ acao: 'situacaoDoProvedor' }, financeiro)).toEqual({
    focus: { master: { dica: '9876', por: expect.any(String) } },
    webhook: { configurado: true },
  })
  const guardado = await Promise.all(['cofre', 'logs'].map(colecao => banco.buscar(`${RAIZ}/${colecao}`)))
  expect(JSON.stringify(guardado)).not.toContain('segredo-da-conta')

  // The only company with this provider, hence the list of exactly one in the next reply.
  await criarEmpresa('beta', 'focus')
  const naoCadastrado = { ok: false, motivo: expect.stringContaining('não configurado') }
  expect(await pedir({ acao: 'regerarSegredo' })).toMatchObject({ empresas: [{ nome: 'beta', ...naoCadastrado }] })
  expect(await pedir({ acao: 'enviarCertificado', empresaId: 'beta', ...A1 })).toMatchObject({ webhook: naoCadastrado })
})
