import { colecaoPorCaminho, consulta, lerConsulta, onde } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirPushDeTeste } from '@nuvem/servidor/avisos/paraTestes'
import { SESSOES } from '@nuvem/servidor/contas/contas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { mandarAviso, marcarLidas, responderACentral, responderAPessoa } from '../mandarMensagem'
import type { ConversaComACentral, MensagemDeCampo } from '../tipos'

const push = await abrirPushDeTeste()
const { servidor, pagina: central } = await entrarNoAmbienteDeTeste('Operacional', { variaveis: push.variaveis })
const { banco, gatilhos, uids } = servidor
const guarda = await abrirPagina(servidor, 'Colaborador')
const financeiro = await abrirPagina(servidor, 'Financeiro')
afterAll(() => Promise.all([guarda.fechar(), financeiro.fechar(), push.fechar()]))

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ANA = uids.Colaborador
const resumo = async () => {
  await gatilhos.esperar()
  return banco.ler<ConversaComACentral>(`${RAIZ}/mensagens_conversas/${ANA}`)
}
const mensagens = () => banco.buscar<MensagemDeCampo>(`${RAIZ}/mensagens`)

test('a central vê de cada conversa a última fala e o que falta ler, e a resposta chama o telefone uma vez', async () => {
  const telefone = push.novoNavegador()
  await banco.gravar(`${SESSOES}/aberta`, { uid: ANA })
  const assinatura = { usuarioUid: ANA, fcmToken: telefone.assinatura, fcmSessao: 'aberta' }
  await banco.gravar(`${RAIZ}/aparelhos/da-ana`, assinatura)

  usarNuvem(guarda.nuvem)
  await responderACentral(ANA, 'Ana', 'Cheguei')
  await responderACentral(ANA, 'Ana', 'Está tudo certo')
  expect(await resumo()).toMatchObject({
    nome: 'Colaborador',
    ultimoTexto: 'Está tudo certo',
    ultimaOrigem: 'campo',
    porLer: { central: 2, campo: 0 },
  })
  expect(telefone.avisos).toHaveLength(0)

  usarNuvem(central.nuvem)
  await marcarLidas(await mensagens(), 'central')
  await responderAPessoa(ANA, 'Marta', 'Bom turno')
  expect(await resumo()).toMatchObject({ ultimoTexto: 'Bom turno', porLer: { central: 0, campo: 1 } })
  expect(telefone.avisos).toMatchObject([{ titulo: 'Central: Marta', texto: 'Bom turno', tela: 'mensagens' }])
  // O aviso que toma a tela já chama por si.
  await mandarAviso({ para: ANA, de: 'Marta' }, 'Leia')
  await gatilhos.esperar()
  expect(telefone.avisos.map(({ texto }) => texto)).toEqual(['Bom turno', 'Leia'])
})

test('uma conversa só a leem a pessoa e a central', async () => {
  await banco.gravar(`${RAIZ}/mensagens_conversas/outro`, { threadUid: 'outro' })
  const ver = async (pagina: typeof guarda, deQuem?: string) => {
    const conversas = colecaoPorCaminho(pagina.banco, `${RAIZ}/mensagens_conversas`)
    const achadas = await lerConsulta(consulta(conversas, ...(deQuem ? [onde('threadUid', '==', deQuem)] : [])))
    return achadas.docs.map(({ id }) => id).sort()
  }
  const RECUSADA = { code: 'permission-denied' }
  expect(await ver(central)).toEqual([ANA, 'outro'].sort())
  expect(await ver(guarda, ANA)).toEqual([ANA])
  for (const [pagina, deQuem] of [[guarda], [guarda, 'outro'], [financeiro], [financeiro, ANA]] as const)
    await expect(ver(pagina, deQuem)).rejects.toMatchObject(RECUSADA)
})

test('sem sinal, o que se escreve na rua espera no aparelho e chega uma vez', async () => {
  usarNuvem(guarda.nuvem)
  guarda.semRede()
  const escrita = responderACentral(ANA, 'Ana', 'Sem sinal aqui')
  guarda.voltarRede()
  await escrita
  expect((await mensagens()).filter(({ texto }) => texto === 'Sem sinal aqui')).toHaveLength(1)
  expect(await resumo()).toMatchObject({ ultimoTexto: 'Sem sinal aqui', porLer: { central: 1 } })
})
