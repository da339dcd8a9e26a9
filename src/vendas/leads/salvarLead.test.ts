/*
 * Runs the lead writers against a test server, then reads the stored document back to see what
 * each write kept, changed or removed. The tests share one environment and the lead `l1`, which is
 * written again before each of them. Reads go through the server's own database, while the last
 * test writes through the page's connection to meet the access rules.
 */
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { moverLead } from './etapas'
import { formularioDoLead } from './painel/formularioDoLead'
import { criarLead, gravarDadosDaEmpresa, gravarLeadMudado, registrarPerda } from './salvarLead'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Financeiro')
const CAMINHO = `orgs/${AMBIENTE_DE_TESTE}/oportunidades`
const HOJE = '2027-03-10'
/**
 * The stored document may be missing, so callers use `!` where the test has just written it.
 */
const ler = (id = 'l1') => servidor.banco.ler<Oportunidade>(`${CAMINHO}/${id}`)
const IPE: Oportunidade = {
  id: 'l1',
  nome: 'Ipê',
  etapa: 'Contato',
  cidade: 'Niterói',
  eventos: [{ etapa: 'Contato', em: '2027-03-01' }],
  atividades: [{ id: 'a1', tipo: 'Ligação', texto: 'Oi', em: '2027-03-01' }],
}

beforeEach(async () => {
  // The id goes in the path and stays out of the stored fields, which is why later reads put `id:
  // 'l1'` back by hand.
  const { id, ...dados } = IPE
  await servidor.banco.gravar(`${CAMINHO}/${id}`, dados)
})

test('um lead perdido e reaberto não guarda o dia em que se fechou', async () => {
  const frase = await registrarPerda(IPE, { motivo: 'Preço', detalhe: '', por: 'Ana', hoje: HOJE })
  expect(frase).toBe('Ipê foi marcado como perdido (Preço).')
  const perdido = { ...(await ler())!, id: 'l1' }
  expect(perdido).toMatchObject({ etapa: 'Perdeu', motivoPerda: 'Preço' })
  // Reopening starts from the lead as stored after the loss, so the closing day is among the known
  // fields and can be seen to have gone.
  await gravarLeadMudado(perdido, moverLead(perdido, 'Visita', '2027-03-11T12:00:00.000Z', HOJE)!.lead)
  expect(await ler()).toMatchObject({ etapa: 'Visita', rodadas: 1 })
  expect(await ler()).not.toHaveProperty('fechadoEm')
})

test('quem salva os dados da empresa não desfaz o que um colega mudou enquanto isso', async () => {
  // The form is filled before the colleague's write below, so it still holds the old stage and no
  // segment.
  const aberto = formularioDoLead(IPE, { nome: '', uid: '' })
  await servidor.banco.atualizar(`${CAMINHO}/l1`, { etapa: 'Visita', segmento: 'Escola' })
  // The save is compared with `IPE`, the lead as opened: the new name is written, the emptied city
  // is removed, and the colleague's two fields stay as they are.
  await gravarDadosDaEmpresa(IPE, { ...aberto, cidade: '', nome: 'Ipê Amarelo' })
  expect(await ler()).toMatchObject({ nome: 'Ipê Amarelo', etapa: 'Visita', segmento: 'Escola' })
  expect(await ler()).not.toHaveProperty('cidade')
})

test.each([
  ['só o nome e o telefone de um contato', { contato: 'Rui', telefone: '2133334444' }],
  ['um contato sem id', { contatos: [{ nome: 'Rui', telefone: '2133334444' }] }],
  ['dois principais', { contatos: ['Rui', 'Eva'].map(nome => ({ id: nome, nome, principal: true })) }],
])('os contatos de um lead que guarda %s se corrigem', async (_, contatos) => {
  await servidor.banco.gravar(`${CAMINHO}/l1`, { nome: 'Ipê', etapa: 'Lead', ...contatos })
  const aberto = { ...(await ler())!, id: 'l1' }
  const form = formularioDoLead(aberto, { nome: '', uid: '' })
  // Only the first contact is renamed; the others go back untouched to show they keep their ids.
  const [rui, ...outros] = form.contatos
  await gravarDadosDaEmpresa(aberto, { ...form, contatos: [{ ...rui!, nome: 'Rui Silva' }, ...outros] })
  const guardado = await ler()
  expect(guardado).toMatchObject({
    contato: 'Rui Silva',
    contatos: [{ id: expect.any(String), nome: 'Rui Silva' }, ...outros.map(({ id }) => ({ id }))],
  })
  // None or one main contact is accepted, never two, including in the row that starts with both
  // marked.
  expect(guardado!.contatos!.filter(({ principal }) => principal).length).toBeLessThan(2)
})

test('dois leads não dividem o CNPJ, nem com a tela de um sem saber do outro', async () => {
  const form = { ...formularioDoLead(null, { nome: 'Ana', uid: 'u1' }), nome: 'Nova', cnpj: '11222333000181' }
  const { id } = await criarLead(form, { texto: 'Ligar', data: HOJE }, 'Ana')
  expect(await ler(id)).toMatchObject({
    etapa: 'Lead',
    cnpj: '11.222.333/0001-81',
    proximaAcao: { texto: 'Ligar', data: HOJE },
    eventos: [{ etapa: 'Lead', por: 'Ana' }],
  })
  // Only the name differs from the lead just created, so the repeated CNPJ is what causes the
  // refusal.
  await expect(criarLead({ ...form, nome: 'Outra' }, {}, 'Ana')).rejects.toThrow('Já existe um cadastro')
})

test.each(['eventos', 'atividades'])('a história não se reescreve pela conexão: %s', async campo => {
  const documento = documentoPorCaminho(pagina.banco, `${CAMINHO}/l1`)
  // Even emptying the list must be refused here, since this write uses the page's connection and
  // not the server's.
  await expect(atualizarDocumento(documento, { [campo]: [] })).rejects.toMatchObject({ code: 'permission-denied' })
})
