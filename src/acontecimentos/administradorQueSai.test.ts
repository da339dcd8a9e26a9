/*
 * Plays out the departure of an administrator against a test house and a test government, and
 * checks who inherits what was his. The setup runs at module level and in order: the second Admin
 * is created, made the contact address, and then the company and its certificate are stored. The
 * single test deactivates him, looks at the address and the overdue invoice notice, then moves to
 * the day the certificate expires and follows one event from blocked to accepted.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { updateItem } from '@/data/gravacao/itens'
import { fraseDaRetentativa } from '@/esocial/central/frases'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import { abrirGovernoDeTeste, certificadoDeTeste } from '@/esocial/servidor/governo/paraTestes'
import type { EventoEsocial } from '@/esocial/tipos'
import type { CobrancaDoGestor } from '@/paineis/gestor/tipos'
import { abrirCasa } from './paraTestes'

/* Quem montou tudo sai zangado numa segunda; o certificado da empresa vence na quarta, e ninguém mais sabe dele. */

const SAIDA = '2026-12-14'
const VENCE = '2026-12-16'
const governo = await abrirGovernoDeTeste()
afterAll(() => governo.fechar())
const { servidor, pagina, banco, raiz, em, gravar, ler } = await abrirCasa(SAIDA, 'Admin', {
  variaveis: governo.variaveis,
})
const { nuvem } = pagina
const { cnpj } = empresaPronta()

/**
 * A refusal becomes an exception, so a failed step stops the test where it happens. Waiting for
 * the triggers lets callers read the settled state straight away. The eventoId in the cast matters
 * only to the call that uses 'gerar'; the others drop the result.
 */
async function noEsocial(acao: string, resto: object) {
  const resposta = await noServidor<typeof import('@/esocial/servidor/esocialAcao.funcao')>('esocialAcao', { nuvem })({
    ...{ acao, ...resto },
  })
  if (!resposta.ok) throw new Error(resposta.motivo)
  await servidor.gatilhos.esperar()
  return resposta as unknown as { eventoId: string }
}

const DO_RUI = 'rui@alfa.example'
const { uid: rui } = await noServidor<typeof import('@/usuarios/servidor/criarAcesso.funcao')>('criarAcesso', {
  nuvem,
})({
  ...{ nome: 'Rui', senha: 'senha-do-rui-1', role: 'Admin', email: DO_RUI },
  ...{ grupoId: null, funcionarioId: null, postoId: null },
})
await banco.mesclar(raiz, { adminEmail: DO_RUI })
await gravar('empresas/norte', empresaPronta())
await gravar('esocial_config/norte', { ambiente: 'restrita' })
// The house is still on 2026-12-14 here, two days before this certificate runs out, so it goes in
// while valid.
await noEsocial('enviarCertificado', { empresaId: 'norte', ...certificadoDeTeste(cnpj, { validoAte: VENCE }) })

test('o que só ele ouvia passa a quem ficou, e o que esperava pelo certificado sai com o novo', async () => {
  await gravar('config/gestor', { financeiro: { ligado: true } })
  // Rui is the sole name listed for this rule, so once he is deactivated the notice has to find
  // somebody else.
  await gravar('config/gestor_privado', { responsaveis: { 'financeiro.faturas-vencidas': [rui] } })
  // Due on 2026-12-01, the invoice is 13 days late on the opening date. The amount is in centavos:
  // 500_00 is 500.00.
  await gravar('faturas/f1', {
    ...{ numero: '77', status: 'Emitida', clienteId: 'c1', empresaId: 'norte', valorCentavos: 500_00 },
    ...{ competencia: '2026-11', dataVencimento: '2026-12-01' },
  })
  await updateItem('usuarios', rui, { ativo: false })
  await servidor.gatilhos.esperar()

  // A plataforma já não escreve a quem saiu, e as faturas vencidas continuam a ser de alguém.
  expect(await banco.ler(raiz)).toMatchObject({ adminEmail: servidor.emailDe('Admin') })
  await noServidor<typeof import('@/paineis/gestor/servidor/gestorAgora.funcao')>('gestorAgora', { nuvem })({
    ...{ orgId: AMBIENTE_DE_TESTE, setor: 'financeiro' },
  })
  expect(await ler<CobrancaDoGestor>('gestor_cobrancas')).toMatchObject([
    { reguaId: 'financeiro.faturas-vencidas', destinatarioUid: servidor.uids.Financeiro },
  ])

  em(VENCE, '18:00')
  const { eventoId } = await noEsocial('gerar', { empresaId: 'norte', codigo: 'S-1000' })
  const lerEvento = async () => (await banco.ler<EventoEsocial>(`${raiz}/esocial_eventos/${eventoId}`))!
  await noEsocial('aprovar', { eventoIds: [eventoId] })
  const parado = fraseDaRetentativa(await lerEvento(), new Date().toISOString())
  expect(parado).toMatch(/^Ainda não saiu daqui\. O certificado de Norte venceu\. Envie o arquivo A1/)
  // Nothing is approved a second time: the event approved above has to go out because the new
  // certificate arrived.
  await noEsocial('enviarCertificado', { empresaId: 'norte', ...certificadoDeTeste(cnpj) })
  expect((await lerEvento()).situacao).toBe('aceito')
})
