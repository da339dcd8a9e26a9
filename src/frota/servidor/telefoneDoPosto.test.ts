/*
 * Checks, against a test server, how a phone shared by a post differs from a person's own account
 * when cars are taken, refuelled and confirmed. Two pages stay open throughout: the post's phone
 * and Marta's account. The tests share one database and run in order, so what the first leaves
 * behind is still there for the others. vistoriar writes as a page would and waits for the
 * triggers, and the results are then read through the server's banco.
 */
import { documentoPorCaminho, gravarDocumento, novoLote } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { quemDirigia } from '../multas/multa'
import { aprovacaoDaVistoria, assinaturaDoRegistro, montarVistoria } from '../regras/registroDaVistoria'
import { completarVistoria, lerVistoria, vistoriaEmBranco } from '../regras/vistoria'
import { usoPorPessoa } from '../relatorios/usoPorPessoa'
import type { Vistoria } from '../tipos'
import { montarUsos } from '../usos/usos'

const servidor = await abrirServidorDosTestes()
const { uids, banco, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
const NEGADO = { code: 'permission-denied' }
const DESENHO = assinaturaDeExemplo('Ana')

// This account stands for a place, not a person: it has a postoId and no funcionarioId.
await banco.mesclar(`${RAIZ}/usuarios/${uids.Colaborador}`, { nome: 'Portaria', funcionarioId: null, postoId: 'p1' })
await banco.mesclar(`${RAIZ}/usuarios/${uids.Operacional}`, { nome: 'Marta' })
const turno = (funcionarioId: string, funcionarioNome: string, postoId: string) =>
  banco.gravar(`${RAIZ}/turnos/${funcionarioId}`, { funcionarioId, funcionarioNome, postoId, data: hoje() })
// Ana is on duty today at p1, the phone's own post, and Bia at p2; the refusals in the first test
// depend on this difference.
await turno('f1', 'Ana', 'p1')
await turno('f2', 'Bia', 'p2')
// 900 km is below the 1000 that vistoriar records, so each first reading moves the car forward.
for (const id of ['a', 'b']) await banco.gravar(`${RAIZ}/veiculos/${id}`, { placa: `ABC1D2${id}`, kmAtual: 900 })

const doPosto = await abrirPagina(servidor, 'Colaborador')
const daMarta = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([doPosto.fechar(), daMarta.fechar()]))
const em = (pagina: PaginaDeTeste, caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`)

interface Quem {
  nome: string
  funcionarioId?: string
}

async function vistoriar(pagina: PaginaDeTeste, id: string, veiculoId: string, quem: Quem) {
  const form = { ...completarVistoria(vistoriaEmBranco('Retirada'), null), veiculoId, km: 1000 }
  const momento = { agoraISO: agoraEmISO(), geo: null, assinatura: DESENHO }
  const uid = pagina === doPosto ? uids.Colaborador : uids.Operacional
  // The uid comes from the page's account, while the name and funcionarioId are whatever the test
  // claims.
  const registro = montarVistoria(form, { uid, ...quem }, momento)
  const lote = novoLote(pagina.banco)
  lote.gravar(em(pagina, `vistorias/${id}`), registro)
  lote.gravar(em(pagina, `frota_assinaturas/${id}`), assinaturaDoRegistro(registro, DESENHO))
  await lote.confirmar()
  // The triggers fill in the inspection and the car after the write; reading before they finish
  // could find them incomplete.
  await gatilhos.esperar()
}
const vistoria = async (id: string) => lerVistoria(await banco.ler<Vistoria>(`${RAIZ}/vistorias/${id}`), id)

test('no telefone do posto, o carro fica no nome de quem o levou, e é ele o condutor da multa', async () => {
  const recusados: Quem[] = [
    { nome: ' ' },
    // De outro posto, ou a ficha de um com o nome de outro.
    { nome: 'Bia', funcionarioId: 'f2' },
    { nome: 'Bia', funcionarioId: 'f1' },
  ]
  // All three refusals use the id that the accepted inspection takes next, so that one also shows
  // they left nothing in its way.
  for (const quem of recusados) await expect(vistoriar(doPosto, 'v', 'a', quem)).rejects.toMatchObject(NEGADO)
  await vistoriar(doPosto, 'v', 'a', { nome: 'Ana', funcionarioId: 'f1' })
  const feita = await vistoria('v')
  expect(feita).toMatchObject({ motoristaUid: uids.Colaborador, motoristaNome: 'Ana', funcionarioId: 'f1' })
  // É pela ficha que se cobra o carro a quem sai da empresa.
  expect(await banco.ler(`${RAIZ}/veiculos/a`)).toMatchObject({ ultimaVistoria: { id: 'v', funcionarioId: 'f1' } })
  const agora = agoraEmISO()
  // The driver's uid comes out as f1, Ana's funcionarioId, and not as the uid of the phone's
  // account.
  const { condutor } = quemDirigia(agora, { usos: montarUsos([feita], ['v']), manutencoes: [] }, agora)
  expect(condutor).toMatchObject({ uid: 'f1', nome: 'Ana', origem: 'uso' })

  // A Marta é a Ana da escala: não confirma o que ela própria fez no telefone do posto.
  const perfil = `${RAIZ}/usuarios/${uids.Operacional}`
  const confirmar = () => {
    const quem = { aprovada: true, uid: uids.Operacional, nome: 'Marta' }
    const lote = novoLote(daMarta.banco)
    lote.atualizar(
      em(daMarta, 'vistorias/v'),
      aprovacaoDaVistoria({ ...quem, agoraISO: agoraEmISO(), geo: null, assinatura: DESENHO }),
    )
    lote.atualizar(em(daMarta, 'frota_assinaturas/v'), { aprovador: DESENHO })
    return lote.confirmar()
  }
  // Only the link to f1 changes between the two attempts: with it the confirmation is refused,
  // without it the same confirmation passes.
  await banco.mesclar(perfil, { funcionarioId: 'f1' })
  await expect(confirmar()).rejects.toMatchObject(NEGADO)
  await banco.mesclar(perfil, { funcionarioId: null })
  await confirmar()

  // A conta de alguém é sempre dele, diga a página o que disser.
  await vistoriar(daMarta, 'w', 'b', { nome: 'Ana', funcionarioId: 'f1' })
  // The write is accepted, but the stored inspection carries Marta's name and has lost the f1 the
  // page sent.
  const daConta = await vistoria('w')
  expect(daConta).toMatchObject({ motoristaUid: uids.Operacional, motoristaNome: 'Marta' })
  expect(daConta.funcionarioId).toBeUndefined()
})

test('ali ninguém paga do próprio bolso; quem não está escalado escreve o nome, e conta-se à parte', async () => {
  // dados is spread last, so a case can replace the default payment.
  const abastecer = (id: string, dados: object) =>
    gravarDocumento(em(doPosto, `abastecimentos/${id}`), {
      veiculoId: 'a',
      em: agoraEmISO(),
      data: hoje(),
      km: 1050,
      litros: 20,
      pagamento: 'empresa',
      ...dados,
    })
  await expect(abastecer('x', { motoristaNome: 'Caio', pagamento: 'proprio' })).rejects.toMatchObject(NEGADO)
  // Same refuelling, now with the default payment by the company: the payment alone caused the
  // refusal.
  await abastecer('x', { motoristaNome: 'Caio' })
  await abastecer('y', { motoristaNome: 'Ana', funcionarioId: 'f1' })
  // A day far ahead makes the cut-off 2998-12-31, so the refuellings made today are included.
  const { abastecimentos } = await noServidor<typeof import('./leiturasDeAntes.funcao')>('leiturasDeAntes', {
    nuvem: daMarta.nuvem,
  })({ dia: '2999-01-01' })
  // With no inspections passed in, the people can come only from the two refuellings; Caio, who
  // has no funcionarioId, still gets his own entry.
  const { pessoas } = usoPorPessoa({ de: hoje(), ate: hoje(), vistorias: [], abastecimentos, veiculos: [] })
  expect(pessoas.map(({ nome }) => nome)).toEqual(['Ana', 'Caio'])
})

test('quem sai pelo telefone do posto com a carteira vencida fica para conferir', async () => {
  await banco.gravar(`${RAIZ}/veiculos/c`, { placa: 'ABC1D2C', kmAtual: 900 })
  // The licence is reached through f1, which leads to the account ana and then to the
  // frota_condutores entry of the same id. The first test cleared Marta's link to f1, so no other
  // account answers for it.
  await banco.gravar(`${RAIZ}/usuarios/ana`, { nome: 'Ana', funcionarioId: 'f1' })
  // Counted back from today, so the licence is expired whenever the test runs.
  const validade = somarDias(hoje(), -31)
  await banco.gravar(`${RAIZ}/frota_condutores/ana`, { nome: 'Ana', categorias: 'B', validade })
  await vistoriar(doPosto, 'z', 'c', { nome: 'Ana', funcionarioId: 'f1' })
  // The inspection goes through and is only flagged, with exactly one entry; the pattern leaves
  // the date open.
  expect((await vistoria('z')).paraConferir).toEqual([expect.stringMatching(/^A CNH de Ana venceu em /)])
})
