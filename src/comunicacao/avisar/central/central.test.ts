import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { avisosPorId } from '../catalogoDeAvisos'
import { normalizarConfigDaComunicacao } from '../configDaComunicacao'
import { remetentePrincipal } from '../tipos'
import { erroDosEnderecos, gravarAjusteDoAviso, ligarAviso } from './ajustesDaCentral'
import { conectarRemetente, errosDoRemetente, type FormularioDoRemetente, removerRemetente } from './conectarRemetente'

const smtp = await abrirSmtpDeTeste()
afterAll(smtp.fechar)
const { servidor } = await entrarNoAmbienteDeTeste('Admin', { variaveis: { SAIDA_LIBERADA: '127.0.0.1' } })
const { banco } = servidor
const CONFIG = 'orgs/alfa/config'
const lerCfg = async () => normalizarConfigDaComunicacao(await banco.ler(`${CONFIG}/comunicacao`), null)
const oAviso = (id: string) => avisosPorId.get(id)!

beforeEach(async () => {
  for (const { id } of await banco.buscar(CONFIG)) await banco.apagar(`${CONFIG}/${id}`)
})

test('o obrigatório não se desliga; o que tem interruptor próprio só obedece a ele', async () => {
  const vazia = await lerCfg()
  await expect(ligarAviso(oAviso('assinaturas.codigo'), false, vazia)).rejects.toThrow(
    'Aviso obrigatório não se desliga.',
  )
  await ligarAviso(oAviso('operacoes.relogio-parado'), false, vazia)
  await ligarAviso(oAviso('operacoes.vagas-de-amanha'), false, vazia)
  expect((await lerCfg()).avisos).toEqual({
    'operacoes.relogio-parado': { ligado: false },
    'operacoes.vagas-de-amanha': { ligado: false },
  })

  const doCaixa = oAviso('financeiro.reserva-de-caixa')
  await banco.mesclar(`${CONFIG}/comunicacao`, { avisos: { [doCaixa.id]: { ligado: false } } })
  await banco.gravar(`${CONFIG}/alertasFinanceiro`, { reservaDeCaixa: { ativo: false, dias: 3 } })
  await ligarAviso(doCaixa, true, await lerCfg())
  expect(await banco.ler(`${CONFIG}/alertasFinanceiro`)).toMatchObject({ reservaDeCaixa: { ativo: true, dias: 3 } })
  expect((await lerCfg()).avisos[doCaixa.id]).toEqual({ ligado: true })
})

test('o ajuste de um aviso separa o que todos os ajustes mostram de quem o recebe', async () => {
  const id = 'operacoes.relogio-parado'
  await gravarAjusteDoAviso(id, { remetenteId: 'r', destinatarios: { papeis: ['RH'], emails: ['a@alfa.example'] } })
  await gravarAjusteDoAviso(id, { remetenteId: '', destinatarios: { papeis: [], emails: [] } })
  expect((await lerCfg()).avisos[id]).toEqual({})
  expect(await banco.ler('orgs/alfa/config_privada/comunicacao')).toMatchObject({
    avisos: { [id]: { papeis: [], emails: [] } },
  })
})

test('um endereço pela metade não fica de fora em silêncio', () =>
  expect(['', 'ana', 'ana@alfa.example, bia@', 'ana@alfa.example; bia@alfa.example'].map(erroDosEnderecos)).toEqual([
    '',
    'Nenhum e-mail válido nesse texto.',
    'Não é um e-mail: bia@.',
    '',
  ]))

test('a senha de app entra sem os espaços na conta principal, e como foi escrita na de uma área', async () => {
  smtp.senhas = { 'geral@alfa.example': 'abcdefgh', 'op@alfa.example': 'abcd efgh' }
  const form: FormularioDoRemetente = {
    provedor: 'outro',
    nome: '',
    email: ' geral@alfa.example ',
    senha: 'abcd efgh',
    usuario: '',
    responderPara: '',
    servidor: '127.0.0.1',
    porta: String(smtp.porta),
    areas: ['operacoes'],
  }
  expect(errosDoRemetente({ ...form, servidor: '' }).servidor).toBe(
    'Este provedor precisa do servidor de saída: abra "Avançado".',
  )
  await conectarRemetente(remetentePrincipal, form)
  const id = await conectarRemetente('', { ...form, email: 'op@alfa.example' })
  expect(await lerCfg()).toMatchObject({ remetentes: [{ id, email: 'op@alfa.example' }], areas: { operacoes: id } })
  await removerRemetente(id)
  expect((await lerCfg()).remetentes).toEqual([])
  await expect(conectarRemetente(id, form)).rejects.toThrow()
})
