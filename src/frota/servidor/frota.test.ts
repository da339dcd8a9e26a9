/*
 * Runs the fleet's rules end to end on a test server: pages signed in with different roles write
 * to the database or call server functions, the triggers finish, and the stored records are read
 * back and compared. The server-side handle prepares data and reads results, while the pages show
 * what each role may do. The server, the three pages and the data last for the whole run, with no
 * reset in between. Later tests therefore meet what earlier ones left, such as the km of car a or
 * the driver's expired licence, and they count on the order in which they are written.
 */
import { baixarBytesDoArquivo, guardarArquivo, listarArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { atualizarDocumento, documentoPorCaminho, gravarDocumento, lerDocumento, novoLote } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test } from 'vitest'
import { diaNoFuso } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { caminhoDaFotoDaVistoria } from '../fotos/caminhos'
import { lerEstadoConhecido } from '../regras/estadoConhecido'
import { aprovacaoDaVistoria, assinaturaDoRegistro, montarVistoria } from '../regras/registroDaVistoria'
import { lerConfigDaFrota, lerVeiculo } from '../regras/veiculo'
import { compararComAnterior, completarVistoria, lerVistoria, vistoriaEmBranco } from '../regras/vistoria'
import { fichaDoVeiculo } from '../relatorios/fichaDoVeiculo'
import { painelDaFrota } from '../relatorios/painelDaFrota'
import { usoPorPessoa } from '../relatorios/usoPorPessoa'
import type {
  EstadoConhecidoDoVeiculo,
  FormularioDeVistoria,
  ParteDaVistoria,
  TipoDeVistoria,
  Veiculo,
  Vistoria,
} from '../tipos'
import { linhasDaPlanilhaDeUsos } from '../usos/papelDosUsos'
import { resumosDosUsos } from '../usos/resumo'

const servidor = await abrirServidorDosTestes()
const { uids, banco, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
const motorista = await abrirPagina(servidor, 'Colaborador')
const supervisor = await abrirPagina(servidor, 'Operacional')
const admin = await abrirPagina(servidor, 'Admin')
afterAll(() => Promise.all([motorista, supervisor, admin].map(pagina => pagina.fechar())))

/**
 * Compares pages by identity, and whatever is neither the driver's nor the supervisor's counts as
 * Admin. A page opened inside a test, like the RH one, would get the wrong uid here.
 */
const uidDe = (pagina: PaginaDeTeste) =>
  pagina === motorista ? uids.Colaborador : pagina === supervisor ? uids.Operacional : uids.Admin

const DESENHO = assinaturaDeExemplo('Ana')
const NEGADO = { code: 'permission-denied' }
const HORA = 3_600_000
/**
 * Takes milliseconds back from now, so a negative value gives a future time: antes(-HORA) is one
 * hour ahead.
 */
const antes = (ms: number) => new Date(Date.now() - ms).toISOString()
/**
 * The reference belongs to the page's own database, so a read or write through it is made as that
 * page's user and can be refused.
 */
const em = (pagina: PaginaDeTeste, caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`)
/**
 * Merges instead of replacing, so a second call on the same path can send just the field that
 * changes. It returns only after the triggers have run, because the tests go on to read what those
 * derive.
 */
const guardar = async (caminho: string, dados: object) => {
  await banco.mesclar(`${RAIZ}/${caminho}`, dados)
  await gatilhos.esperar()
}
const carro = (id: string) => banco.ler<Veiculo>(`${RAIZ}/veiculos/${id}`)
const vistoria = (id: string) => banco.ler<Vistoria>(`${RAIZ}/vistorias/${id}`)

/**
 * Adds to the form the moment of the inspection, which the tests set in the past to imitate
 * records that reach the server late.
 */
interface Feita extends Partial<FormularioDeVistoria> {
  em?: string
}

/** Como o formulário grava: a vistoria e a assinatura, de uma vez. */
async function vistoriar(pagina: PaginaDeTeste, id: string, tipo: TipoDeVistoria, feita: Feita = {}) {
  // Whatever a test leaves out falls back to car a, 1000 km and the present moment. The time is
  // renamed while unpacking because em must still mean the path helper further down.
  const { em: agoraISO = antes(0), veiculoId = 'a', km = 1000, ...resto } = feita
  // The blank form is completed with null, as for a car of which nothing is known. The test's own
  // fields come last, so a given partes replaces the filled one whole and is not merged with it.
  const form = { ...completarVistoria(vistoriaEmBranco(tipo), null), veiculoId, km, ...resto }
  const registro = montarVistoria(form, { uid: uidDe(pagina), nome: '' }, { agoraISO, geo: null, assinatura: DESENHO })
  const lote = novoLote(pagina.banco)
  lote.gravar(em(pagina, `vistorias/${id}`), registro)
  lote.gravar(em(pagina, `frota_assinaturas/${id}`), assinaturaDoRegistro(registro, DESENHO))
  await lote.confirmar()
  // Reached only if the batch was accepted. Tests read links and car totals straight after this
  // call, so it must not return while triggers are still running.
  await gatilhos.esperar()
}

/**
 * Approves or refuses an inspection as the page's user. The uid in the decision comes from the
 * same page that writes it, so the two agree.
 */
async function decidir(pagina: PaginaDeTeste, id: string, aprovada: boolean) {
  const decisao = { aprovada, uid: uidDe(pagina), nome: '', agoraISO: antes(0), geo: null, assinatura: DESENHO }
  const lote = novoLote(pagina.banco)
  lote.atualizar(em(pagina, `vistorias/${id}`), aprovacaoDaVistoria(decisao))
  // Only an approval adds the approver's signature to the signatures record; a refusal changes the
  // inspection alone.
  if (aprovada) lote.atualizar(em(pagina, `frota_assinaturas/${id}`), { aprovador: DESENHO })
  await lote.confirmar()
  await gatilhos.esperar()
}

// The 900 km sit below the 1000 that vistoriar uses by default, so a first inspection with no km
// given is a valid advance. It is also the figure a car returns to once all its inspections are
// refused.
for (const id of ['a', 'b', 'c', 'd', 'e']) await guardar(`veiculos/${id}`, { placa: `ABC1D2${id}`, kmAtual: 900 })

test('um carro sai uma vez, volta pela mão de outro, e só um terceiro dá a baixa, uma vez', async () => {
  await vistoriar(motorista, 'a1', 'Retirada')
  expect(await carro('a')).toMatchObject({
    kmAtual: 1000,
    ultimaVistoria: { id: 'a1', motoristaUid: uids.Colaborador },
  })
  // The same exit made by someone else at the present moment is refused outright. Compare b4
  // further down, which is dated in the past and enters with a note.
  await expect(vistoriar(supervisor, 'a2', 'Retirada')).rejects.toThrow('está EM USO com')
  await vistoriar(supervisor, 'a3', 'Devolução', { km: 1040 })
  // The return is linked from both sides: a1 receives the id of a3, and a3 that of a1. The
  // participants of a1 now include the person who brought the car back.
  expect(await vistoria('a1')).toMatchObject({ devolucaoId: 'a3', participantes: [uids.Colaborador, uids.Operacional] })
  expect(await vistoria('a3')).toMatchObject({
    retiradaId: 'a1',
    comparadaCom: { id: 'a1', km: 1000 },
    paraConferir: [],
  })
  // O motorista lê também a devolução que outro fez por ele.
  expect((await lerDocumento(em(motorista, 'vistorias/a3'))).data()).toMatchObject({ km: 1040 })
  // The two paths differ only in the inspection id. The driver takes part in the use that a3
  // closes, while no inspection called outra was ever saved, so the same uploader and folder give
  // opposite answers.
  const [doUso, deOutro] = ['a3', 'outra'].map(id => caminhoDaFotoDaVistoria('alfa', uids.Operacional, id, 'capo'))
  for (const foto of [doUso!, deOutro!])
    await guardarArquivo(referenciaDeArquivo(supervisor, foto), new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0])]))
  const baixar = (foto: string) => baixarBytesDoArquivo(referenciaDeArquivo(motorista, foto))
  // Four is the number of bytes uploaded above, so the content came back whole.
  expect((await baixar(doUso!)).byteLength).toBe(4)
  await expect(baixar(deOutro!)).rejects.toThrow('não permite')
  // Being able to read one photo doesn't extend to listing the folder that holds them.
  await expect(listarArquivos(referenciaDeArquivo(motorista, 'orgs/alfa/vistorias'))).rejects.toThrow('não permite')

  // The supervisor made this return and the driver made the exit it closes, so neither may approve
  // it. The administrator took no part in the use.
  await expect(decidir(supervisor, 'a3', true)).rejects.toMatchObject(NEGADO)
  await expect(decidir(motorista, 'a3', true)).rejects.toMatchObject(NEGADO)
  await decidir(admin, 'a3', true)
  expect(await vistoria('a3')).toMatchObject({ status: 'Aprovada', aprovadorUid: uids.Admin })
  // The first decision stands: even the person who took it can't reverse it with a second one.
  await expect(decidir(admin, 'a3', false)).rejects.toThrow('Outra pessoa já decidiu esta vistoria')
  // Nor can an administrator rewrite the km directly. That goes through corrigirKmDoVeiculo, which
  // the tests on car d exercise.
  await expect(atualizarDocumento(em(admin, 'vistorias/a3'), { km: 5 })).rejects.toMatchObject(NEGADO)
})

test('quem só cuida de uma empresa só vê as fotos dos carros dela, e dos defeitos que eles têm', async () => {
  for (const id of ['e1', 'e2']) {
    // Each company gets one car, with one inspection and one maintenance of its own, so the
    // company is what separates the two halves of the photo list.
    await guardar(`veiculos/de-${id}`, { placa: 'ABC1D23', empresaId: id })
    await guardar(`vistorias/v-${id}`, { veiculoId: `de-${id}` })
    await guardar(`frota_manutencoes/m-${id}`, { veiculoId: `de-${id}` })
  }
  const fotos = ['v-e1', 'm-e1', 'v-e2', 'm-e2'].map(id => caminhoDaFotoDaVistoria('alfa', uids.Admin, id, 'capo'))
  for (const foto of fotos)
    await guardarArquivo(referenciaDeArquivo(admin, foto), new Blob([new Uint8Array([0xff, 0xd8, 0xff, 0])]))
  // Saved before the page opens, so RH signs in already limited to company e1.
  await guardar(`usuarios/${uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  const rh = await abrirPagina(servidor, 'RH')
  // Registered at once, so the page closes even when an expectation below fails.
  onTestFinished(() => rh.fechar())
  // Collects every outcome in the order of the list instead of stopping at the first refusal. Both
  // photos of e1 can then be seen to pass and both of e2 to fail.
  const lidas = await Promise.allSettled(fotos.map(foto => baixarBytesDoArquivo(referenciaDeArquivo(rh, foto))))
  expect(lidas.map(({ status }) => status)).toEqual(['fulfilled', 'fulfilled', 'rejected', 'rejected'])
})

test('o que se passou longe do sinal entra tarde, fora de ordem, e diz o que estava errado', async () => {
  // They arrive as b2, b3, b1, b4 but happened as b1, b2, b3, b4. The return b2 therefore comes in
  // before the exit it belongs to and is linked to it only when b1 arrives.
  await vistoriar(motorista, 'b2', 'Devolução', { veiculoId: 'b', km: 1200, em: antes(2 * HORA) })
  await vistoriar(supervisor, 'b3', 'Retirada', { veiculoId: 'b', km: 1200, em: antes(HORA) })
  await vistoriar(motorista, 'b1', 'Retirada', { veiculoId: 'b', km: 1100, em: antes(3 * HORA) })
  await vistoriar(motorista, 'b4', 'Retirada', { veiculoId: 'b', km: 1250, em: antes(HORA / 2) })
  expect(await vistoria('b2')).toMatchObject({ retiradaId: 'b1', foraDeOrdem: null })
  expect(await vistoria('b3')).toMatchObject({ paraConferir: [] })
  expect(await vistoria('b4')).toMatchObject({ retiradaAbertaId: 'b3' })
  // When b4 happened, half an hour ago, b3 was still open. An exit already made can't be
  // prevented, so it is kept with the warning that would have refused it on the spot.
  expect((await vistoria('b4'))!.paraConferir).toEqual([expect.stringContaining('Este carro está EM USO com')])
  expect(await carro('b')).toMatchObject({ kmAtual: 1250, ultimaVistoria: { id: 'b4' } })
  // Uma hora impossível passa a ser a do servidor.
  await vistoriar(motorista, 'b5', 'Devolução', { veiculoId: 'b', km: 1250, em: '2099-01-01T00:00:00Z' })
  // Both are ISO times in UTC, so comparing the text compares the moments. The limit is one hour
  // from now, which leaves room for clock differences and still excludes 2099.
  expect((await vistoria('b5'))!.em < antes(-HORA)).toBe(true)
})

/**
 * Using satisfies checks the shape and keeps the exact keys, so a later test can accept only ok or
 * avaria as a situation.
 */
const PARTES = {
  ok: { situacao: 'ok', avarias: [], observacao: '', fotos: [] },
  avaria: { situacao: 'avaria', avarias: ['amassado'], observacao: '', fotos: [] },
} satisfies Record<string, ParteDaVistoria>

test('a que chega depois de outras compara-se com o carro como ela o encontrou', async () => {
  await guardar('veiculos/t', { placa: 'TTT1A11' })
  const feita = (horas: number, km: number, partes: FormularioDeVistoria['partes']) => ({
    veiculoId: 't',
    em: antes(horas * HORA),
    km,
    partes,
  })
  const { ok, avaria } = PARTES
  // The hours run backwards from now: t1 at 9, t2 at 8, t3 at 5 and t4 at 2. Because t3 is sent
  // last, it has to be placed between t2 and t4.
  await vistoriar(motorista, 't1', 'Retirada', feita(9, 100, { capo: ok, teto: avaria }))
  await vistoriar(supervisor, 't2', 'Mensal', feita(8, 110, { capo: avaria }))
  await vistoriar(motorista, 't4', 'Retirada', feita(2, 140, { capo: avaria }))
  await vistoriar(motorista, 't3', 'Devolução', feita(5, 130, { capo: avaria, teto: avaria, vigia: avaria }))
  const { comparadaCom, paraConferir } = (await vistoria('t3'))!
  // The comparison is computed again from what was stored with t3, that is, the car as it stood
  // when t3 took place.
  const { novas, jaExistiam } = compararComAnterior(comparadaCom!, (await vistoria('t3'))!)
  // The damaged capo was known from t2 and the teto from t1, since t2 said nothing about the teto.
  // Only vigia is left as new.
  expect([novas, jaExistiam].map(lista => lista.map(({ parte }) => parte))).toEqual([['vigia'], ['capo', 'teto']])
  expect([comparadaCom!.id, comparadaCom!.km, paraConferir]).toEqual(['t2', 110, []])
  // Quem saiu a seguir, e já tinha chegado, encontrou o carro como esta o deixou; recusada, como estava antes dela.
  const sabidoPor = async (id: string) => {
    const lida = lerVistoria(await vistoria(id), id)
    return [Object.keys(lida.comparadaCom!.partes).sort(), lida.comparadaCom!.km, lida.paraConferir]
  }
  // The comparison of t4, stored before t3 arrived, has been remade: it now starts from the 130 km
  // of t3 and includes vigia.
  expect(await sabidoPor('t4')).toEqual([['capo', 'teto', 'vigia'], 130, []])
  await decidir(admin, 't3', false)
  // With t3 refused, t4 goes back to the 110 km of t2 and loses vigia, which only t3 had reported.
  expect(await sabidoPor('t4')).toEqual([['capo', 'teto'], 110, []])
})

test('a parte amassada, consertada e amassada de novo é uma avaria nova, de quem levou o carro da segunda vez', async () => {
  await guardar('veiculos/w', { placa: 'WWW1A11' })
  const amassado = { parachoque_dianteiro: PARTES.avaria }
  const feita = (horas: number, partes: FormularioDeVistoria['partes']) => ({
    veiculoId: 'w',
    em: antes(horas * HORA),
    partes,
  })
  // Reads the record again at each call, because the stored comparison changes when other
  // inspections or repairs come in.
  const novasDe = async (id: string) => {
    const lida = lerVistoria(await vistoria(id), id)
    return lida.comparadaCom && compararComAnterior(lida.comparadaCom, lida).novas.map(({ parte }) => parte)
  }
  // Reads the car's known state as it is at the moment of the call, so the same function serves
  // before and after each step.
  const conhecido = async () => lerEstadoConhecido(await banco.ler(`${RAIZ}/frota_estados/w`), 'w')!.anterior
  await vistoriar(supervisor, 'w0', 'Mensal', feita(9, { parachoque_dianteiro: PARTES.ok }))
  await vistoriar(supervisor, 'w1', 'Retirada', feita(8, amassado))
  await guardar('frota_manutencoes/w', { veiculoId: 'w', status: 'aberta', partes: ['parachoque_dianteiro'] })
  // The repair is dated 5 hours ago, after w1 at 8. It takes the bumper out of the car's known
  // damage.
  await atualizarDocumento(em(supervisor, 'frota_manutencoes/w'), { status: 'concluida', concluidaEm: antes(5 * HORA) })
  await gatilhos.esperar()
  expect((await conhecido()).partes).toEqual({})

  // A de antes do conserto, que só agora teve sinal, não o desfaz, nem responde pelo que já lá estava.
  await vistoriar(supervisor, 'w2', 'Devolução', feita(7, amassado))
  expect([await novasDe('w1'), await novasDe('w2'), (await conhecido()).partes]).toEqual([
    ['parachoque_dianteiro'],
    [],
    {},
  ])

  // Filled from the known state after the repair, so this form starts without the dented bumper.
  const semNada = completarVistoria(vistoriaEmBranco('Retirada'), await conhecido()).partes
  await vistoriar(motorista, 'w3', 'Retirada', feita(2, semNada))
  await vistoriar(motorista, 'w4', 'Devolução', feita(0, amassado))
  // For w4 the bumper counts as new again, because both the repair and w3 lie between the old dent
  // and this one.
  expect([await novasDe('w3'), await novasDe('w4')]).toEqual([[], ['parachoque_dianteiro']])
  // Sem a vistoria que o viu inteiro, ainda se sabe do conserto.
  await decidir(admin, 'w3', false)
  expect(await novasDe('w4')).toEqual(['parachoque_dianteiro'])
  await decidir(admin, 'w4', false)
  expect((await conhecido()).partes).toEqual({})

  // A conta chega depois do carro: corrigi-la não é dar outra baixa, que apagaria o que ele sofreu entretanto.
  await vistoriar(motorista, 'w5', 'Mensal', feita(0, amassado))
  const mudar = (dados: Record<string, unknown>) => atualizarDocumento(em(supervisor, 'frota_manutencoes/w'), dados)
  // Details of a finished repair can still be completed. The cost is in cents, with the separator
  // set before the last two digits: 850_00 is 850.00.
  await mudar({ servico: 'Para-choque', oficina: 'Sol', custoCentavos: 850_00 })
  await gatilhos.esperar()
  // The dent from w5 is still known. Had the edit counted as a second completion, the bumper would
  // have been cleared again.
  expect(Object.keys((await conhecido()).partes)).toEqual(['parachoque_dianteiro'])
  // The same supervisor whose edit was just accepted is refused each of these: a negative cost, an
  // empty service, a part the repair did not include, a reopening and a change to the exit km.
  for (const dados of [
    { custoCentavos: -1 },
    { servico: '' },
    { partes: ['capo'] },
    { status: 'aberta' },
    { kmSaida: 5 },
  ])
    await expect(mudar(dados)).rejects.toMatchObject(NEGADO)
  await expect(atualizarDocumento(em(motorista, 'frota_manutencoes/w'), { custoCentavos: 1 })).rejects.toMatchObject(
    NEGADO,
  )
})

test('a troca de óleo com a baixa dada é a última do carro; o vazamento e a que se lança tarde, não', async () => {
  const dia = (haDias: number) => diaNoFuso(antes(haDias * 24 * HORA))
  // The plan asks for oil every 10,000 km and was last met at 40,000 km, 300 days ago. The tests
  // below check which jobs move those last two values.
  const oleo = { cadaKm: 10_000, cadaMeses: null, ultimoKm: 40_000, ultimoEm: dia(300) }
  await guardar('veiculos/o', { placa: 'OLE1A11', kmAtual: 50_500, programados: { oleo } })
  // Saves the job open first and then completed, so the triggers see it change state, and returns
  // the car's plan as it stands afterwards.
  const fazer = async (id: string, haDias: number, dados: object) => {
    const aberta = { veiculoId: 'o', categoria: 'oleo', preventiva: true, status: 'aberta', ...dados }
    await guardar(`frota_manutencoes/${id}`, aberta)
    await guardar(`frota_manutencoes/${id}`, { ...aberta, status: 'concluida', concluidaEm: antes(haDias * 24 * HORA) })
    return lerVeiculo(await carro('o'), 'o').documentacao.programados
  }
  const trocado = { oleo: { ...oleo, ultimoKm: 50_480, ultimoEm: dia(2) } }
  // Same category, but not preventive: the plan keeps its 40,000 km.
  expect(await fazer('vazamento', 3, { preventiva: false, kmSaida: 50_400 })).toEqual({ oleo })
  expect(await fazer('troca', 2, { kmSaida: 50_480 })).toEqual(trocado)
  // Done 100 days ago at 45,000 km, so it is more recent than the original 300 days but older than
  // the change of 2 days ago. The plan stays at 50,480 km and does not go back.
  expect(await fazer('tarde', 100, { kmSaida: 45_000 })).toEqual(trocado)
})

test('o que se deu por consertado por engano volta a constar, e quem levou o carro desde então não responde por ele', async () => {
  await guardar('veiculos/g', { placa: 'GGG1A11' })
  const feita = (horas: number, partes: FormularioDeVistoria['partes']) => ({
    veiculoId: 'g',
    em: antes(horas * HORA),
    partes,
  })
  const conhecidas = async () => lerEstadoConhecido(await banco.ler(`${RAIZ}/frota_estados/g`), 'g')!.anterior.partes
  // Compares g2 with the state stored in it, which is rewritten when the repair is corrected. The
  // same call can thus give a different answer after each correction.
  const novas = async () => {
    const lida = lerVistoria(await vistoria('g2'), 'g2')
    return compararComAnterior(lida.comparadaCom!, lida).novas.map(({ parte }) => parte)
  }
  const { ok, avaria } = PARTES
  await vistoriar(supervisor, 'g1', 'Mensal', feita(8, { capo: avaria, teto: avaria }))
  const baixa = { veiculoId: 'g', status: 'concluida', servico: 'Lataria', concluidaEm: antes(6 * HORA) }
  // Here the repair is entered already completed, 6 hours ago, between g1 at 8 and g2 at 4.
  await guardar('frota_manutencoes/g', { ...baixa, partes: ['capo', 'teto'] })
  await vistoriar(motorista, 'g2', 'Retirada', feita(4, { capo: avaria, teto: ok }))
  // As both parts count as repaired before g2, the damaged capo falls on whoever took the car in
  // g2.
  expect([await novas(), Object.keys(await conhecidas())]).toEqual([['capo'], ['capo']])

  // The capo is taken off the repair, so it was damaged since g1 and g2 is no longer blamed for
  // it.
  await atualizarDocumento(em(supervisor, 'frota_manutencoes/g'), { partes: ['teto'] })
  await gatilhos.esperar()
  expect([await novas(), Object.keys(await conhecidas())]).toEqual([[], ['capo']])
  await atualizarDocumento(em(supervisor, 'frota_manutencoes/g'), { partes: [] })
  await gatilhos.esperar()
  // With no part repaired, both dents of g1 are back, the teto included, although g2 had marked it
  // ok.
  expect(await conhecidas()).toMatchObject({ capo: { avarias: ['amassado'] }, teto: { avarias: ['amassado'] } })
})

test('o telefone sem sinal que ainda sabe do amassado já consertado não acusa ninguém, nem o traz de volta', async () => {
  await guardar('veiculos/p', { placa: 'PPP1A11' })
  const parachoque = ['parachoque_dianteiro']
  const feita = (horas: number, partes: FormularioDeVistoria['partes']) => ({
    veiculoId: 'p',
    em: antes(horas * HORA),
    partes,
  })
  const conhecido = async () => lerEstadoConhecido(await banco.ler(`${RAIZ}/frota_estados/p`), 'p')!.anterior
  const achadasPor = async (id: string) => {
    const lida = lerVistoria(await vistoria(id), id)
    const { novas, jaExistiam } = compararComAnterior(lida.comparadaCom!, lida)
    return [novas, jaExistiam].map(partes => partes.map(({ parte }) => parte))
  }
  await vistoriar(supervisor, 'p0', 'Mensal', feita(9, { parachoque_dianteiro: PARTES.ok }))
  await vistoriar(supervisor, 'p1', 'Mensal', feita(8, { parachoque_dianteiro: PARTES.avaria }))
  // Must be filled before the repair is saved. It stands for the phone's old copy, in which the
  // bumper is still dented.
  const semSinal = completarVistoria(vistoriaEmBranco('Retirada'), await conhecido()).partes
  await guardar('frota_manutencoes/p', {
    veiculoId: 'p',
    status: 'concluida',
    concluidaEm: antes(6 * HORA),
    partes: parachoque,
  })
  await vistoriar(motorista, 'p2', 'Retirada', feita(4, semSinal))
  // The dent p2 carried over counts as one that already existed, not as new, and the known state
  // stays empty because the repair came after p1.
  expect([await achadasPor('p2'), (await conhecido()).partes]).toEqual([[[], parachoque], {}])

  // Chega por fim uma de antes do conserto, e outra recusa-se: refeita a história, continua consertado.
  await vistoriar(supervisor, 'p3', 'Mensal', feita(7, { parachoque_dianteiro: PARTES.avaria }))
  // Later than the repair, and refused straight away, which makes the server work out the car's
  // state again with p3 now in the history.
  await vistoriar(supervisor, 'p4', 'Mensal', feita(3, { parachoque_dianteiro: PARTES.ok }))
  await decidir(admin, 'p4', false)
  expect([await achadasPor('p2'), (await conhecido()).partes]).toEqual([[[], parachoque], {}])

  await vistoriar(motorista, 'p5', 'Devolução', feita(0, { parachoque_dianteiro: PARTES.avaria }))
  // Once the stale report is out of the way, a dent on the return is a new one.
  expect(await achadasPor('p5')).toEqual([parachoque, []])
})

test('o que há para conferir numa que chega tarde é o que estava errado naquela hora', async () => {
  const dias = (n: number) => antes(n * 24 * HORA)
  await guardar('veiculos/u', { placa: 'UUU1A11', kmAtual: 100, situacao: 'inativo' })
  // In the workshop from 6 to 4 days ago. Only what happened in that interval should be told about
  // it.
  await guardar('frota_manutencoes/u', {
    veiculoId: 'u',
    status: 'concluida',
    descricao: 'Freio',
    abertaEm: dias(6),
    concluidaEm: dias(4),
  })
  // The licence expired in 2020 and its release was given 2 days ago, valid until 3 days from now.
  // An exit made 3 days ago is not covered by it.
  await banco.semGatilhos().gravar(`${RAIZ}/frota_condutores/${uids.Operacional}`, {
    categorias: 'B',
    validade: '2020-01-01',
    liberacao: { porUid: uids.Admin, motivo: 'Renovada no Detran', ate: dias(-3).slice(0, 10), em: dias(2) },
  })
  // Listed as they arrive; the fourth value tells how many days ago each took place. The real
  // order is u1, u2, u3, u4, u6, u5. So u6, with 130 km, is below the 149 of u4, while u2, with
  // 120, is not held against the 150 of u5, which came first but happened later.
  const naOrdemEmQueChegam = [
    ['u5', supervisor, 'Mensal', 1, 150, []],
    ['u1', motorista, 'Retirada', 5, 110, [expect.stringContaining('EM MANUTENÇÃO')]],
    ['u2', motorista, 'Devolução', 4.5, 120, []],
    ['u3', supervisor, 'Retirada', 3, 125, [expect.stringContaining('venceu em 01/01/2020')]],
    ['u4', supervisor, 'Devolução', 2.5, 149, []],
    ['u6', motorista, 'Retirada', 2.2, 130, [expect.stringContaining('menor que a última registrada')]],
  ] as const
  for (const [id, quem, tipo, ha, km] of naOrdemEmQueChegam)
    await vistoriar(quem, id, tipo, { veiculoId: 'u', km, em: dias(ha) })
  // Checked only after all have arrived, since a late one can alter those already stored. The id
  // goes into the comparison so that a failure names its inspection.
  for (const [id, , , , , paraConferir] of naOrdemEmQueChegam)
    expect([id, (await vistoria(id))!.paraConferir]).toEqual([id, paraConferir])
  // The supervisor takes car e out in a later test, and this expired licence would follow them
  // there.
  await banco.apagar(`${RAIZ}/frota_condutores/${uids.Operacional}`)
})

test('apagado o carro, o que se fez com ele longe do sinal ainda entra, uma vez', async () => {
  await guardar('veiculos/v', { placa: 'VVV1A11' })
  await banco.apagar(`${RAIZ}/veiculos/v`)
  const saida = { veiculoId: 'v', em: antes(3 * HORA) }
  // With the present time, an exit on a deleted car is refused. The ones below differ by being
  // dated hours ago, when the car had already left.
  await expect(vistoriar(motorista, 'v0', 'Retirada', { veiculoId: 'v' })).rejects.toThrow('já não está no cadastro')
  await vistoriar(motorista, 'v1', 'Retirada', saida)
  await vistoriar(motorista, 'v2', 'Devolução', { ...saida, em: antes(2 * HORA) })
  // Sending the same inspection again is refused, so a phone that repeats a delivery can't
  // overwrite the first one.
  await expect(vistoriar(motorista, 'v1', 'Retirada', saida)).rejects.toMatchObject(NEGADO)
  expect(await vistoria('v1')).toMatchObject({ devolucaoId: 'v2', paraConferir: ['Este carro foi apagado.'] })
  await gravarDocumento(em(motorista, 'abastecimentos/v'), { ...saida, km: 10, motoristaUid: uids.Colaborador })
  await decidir(admin, 'v1', true)
  expect(await vistoria('v1')).toMatchObject({ status: 'Aprovada' })
})

test('o carro na oficina não sai, nem por um cliente sem tela, e a CNH vencida também não', async () => {
  // Written directly to the database, with no form in between, so the refusal that follows can't
  // depend on a screen. The driver may open a notice, though not close it.
  await gravarDocumento(em(motorista, 'frota_manutencoes/m'), {
    veiculoId: 'c',
    status: 'aberta',
    origem: 'aviso',
    podeRodar: false,
    descricao: 'Freio',
    criadoPorUid: uids.Colaborador,
    abertaEm: antes(HORA),
  })
  await gatilhos.esperar()
  expect(await carro('c')).toMatchObject({ manutencao: { abertas: 1, motivo: 'Freio' } })
  await expect(vistoriar(motorista, 'c1', 'Retirada', { veiculoId: 'c' })).rejects.toThrow('está EM MANUTENÇÃO')
  const fechar = (pagina: PaginaDeTeste) =>
    atualizarDocumento(em(pagina, 'frota_manutencoes/m'), { status: 'concluida' })
  await expect(fechar(motorista)).rejects.toMatchObject(NEGADO)
  await fechar(supervisor)
  // The car must be out of maintenance before the next exit, or that one would be refused for the
  // workshop and not for the licence.
  await gatilhos.esperar()

  const cnh = { nome: 'Ivo', categorias: 'B', validade: '2020-01-01' }
  await gravarDocumento(em(supervisor, `frota_condutores/${uids.Colaborador}`), cnh)
  await expect(vistoriar(motorista, 'c2', 'Retirada', { veiculoId: 'c' })).rejects.toThrow('CNH')
  // The limit is tomorrow's date, cut to its first ten characters to leave only the day. The
  // supervisor may register a licence, but only the administrator's release goes through.
  const liberar = (pagina: PaginaDeTeste) =>
    atualizarDocumento(em(pagina, `frota_condutores/${uids.Colaborador}`), {
      liberacao: { porUid: uidDe(pagina), motivo: 'Renovada no Detran', ate: antes(-24 * HORA).slice(0, 10) },
    })
  await expect(liberar(supervisor)).rejects.toMatchObject(NEGADO)
  await liberar(admin)
  await vistoriar(motorista, 'c3', 'Retirada', { veiculoId: 'c' })
  // The exit is accepted even though it is made now, and the release stays on record as something
  // to check.
  expect((await vistoria('c3'))!.paraConferir).toEqual([expect.stringContaining('liberada pelo Administrador')])
})

test('o km errado: recusado volta ao de antes, liberado passa uma vez, corrigido muda também a vistoria', async () => {
  // The previous test left this same driver with a licence expired in 2020. Without a new date,
  // the exit of d1 would meet that too.
  await guardar(`frota_condutores/${uids.Colaborador}`, { validade: '2099-01-01' })
  await vistoriar(motorista, 'd1', 'Retirada', { veiculoId: 'd' })
  await expect(vistoriar(motorista, 'd2', 'Devolução', { veiculoId: 'd', km: 500 })).rejects.toThrow(
    'A quilometragem (500)',
  )
  await expect(atualizarDocumento(em(motorista, 'veiculos/d'), { liberacaoKm: { motivo: 'x' } })).rejects.toMatchObject(
    NEGADO,
  )
  await atualizarDocumento(em(supervisor, 'veiculos/d'), { liberacaoKm: { motivo: 'Painel trocado', porUid: 'outro' } })
  const { liberacaoKm } = (await carro('d'))!
  // The uid sent was outro; the stored one is that of the supervisor who wrote it, so a release
  // can't be signed in someone else's name.
  expect(liberacaoKm).toMatchObject({ porUid: uids.Operacional })
  // Uma inventada passaria por esta sem a gastar.
  const inventada = { porUid: uids.Operacional, porNome: '', motivo: 'Painel trocado', em: antes(HORA) }
  await expect(
    vistoriar(motorista, 'd2', 'Devolução', { veiculoId: 'd', km: 500, liberacaoKm: inventada }),
  ).rejects.toThrow('A quilometragem (500)')
  // The id d2 was refused twice and still works here, so a refusal leaves no record behind. The
  // release is consumed by this use and the car goes down to 500 km.
  await vistoriar(motorista, 'd2', 'Devolução', { veiculoId: 'd', km: 500, liberacaoKm })
  expect(await carro('d')).toMatchObject({ kmAtual: 500, liberacaoKm: null })

  await vistoriar(motorista, 'd3', 'Retirada', { veiculoId: 'd', km: 1400 })
  await decidir(supervisor, 'd3', false)
  // Refusing d3 takes its 1400 km off the car, but it remains the last inspection made.
  expect(await carro('d')).toMatchObject({ kmAtual: 500, ultimaVistoria: { id: 'd3' } })
  // Confirmar agora uma antiga não traz de volta o km dela.
  await decidir(supervisor, 'd1', true)
  expect(await carro('d')).toMatchObject({ kmAtual: 500 })
  await vistoriar(motorista, 'd4', 'Devolução', { veiculoId: 'd', km: 1500 })
  // The refused d3 is still the exit that this return closes, since the car did leave. For
  // comparing readings it doesn't count, so the previous km is the 500 of d2.
  expect(await vistoria('d4')).toMatchObject({ retiradaId: 'd3', comparadaCom: { id: 'd2', km: 500 } })
  const corrigir = (pagina: PaginaDeTeste, km: string) =>
    noServidor<typeof import('./corrigirKmDoVeiculo.funcao')>('corrigirKmDoVeiculo', { nuvem: pagina.nuvem })({
      veiculoId: 'd',
      km,
      motivo: 'Um algarismo trocado',
    })
  await expect(corrigir(supervisor, '510')).rejects.toMatchObject(NEGADO)
  // Two corrections in a row, 1500 to 520 and 520 to 510, to check that the second starts from the
  // first and not from the original value.
  await corrigir(admin, '520')
  await corrigir(admin, '510')
  await gatilhos.esperar()
  // The car's history lists the newest correction first.
  expect(await carro('d')).toMatchObject({
    kmAtual: 510,
    historicoKm: [{ para: 510 }, { de: 1500, para: 520 }],
    ultimaVistoria: { km: 510 },
  })
  // The inspection follows the car to 510 km. It keeps 1500 as its original reading, which the
  // second correction does not replace with 520.
  expect(await vistoria('d4')).toMatchObject({ km: 510, kmOriginal: 1500, correcoesKm: [{ de: 520 }, { de: 1500 }] })
})

test('a vistoria que chega tarde, depois de uma correção, leva o km dela quando é recusada', async () => {
  await guardar('veiculos/h', { placa: 'HHH1A11', kmAtual: 900 })
  await vistoriar(motorista, 'h1', 'Retirada', { veiculoId: 'h', em: antes(3 * HORA) })
  await noServidor<typeof import('./corrigirKmDoVeiculo.funcao')>('corrigirKmDoVeiculo', { nuvem: admin.nuvem })({
    veiculoId: 'h',
    km: 980,
    motivo: 'Um algarismo trocado',
  })
  // Happened 2 hours ago, before the correction to 980, but arrives after it. The km to go back to
  // on refusal is the corrected 980, not the 1000 first recorded in h1.
  await vistoriar(motorista, 'h2', 'Devolução', { veiculoId: 'h', km: 1300, em: antes(2 * HORA) })
  await decidir(admin, 'h2', false)
  expect(await carro('h')).toMatchObject({ kmAtual: 980 })
})

test('recusada uma vistoria, o carro volta a ser o que se sabia antes dela', async () => {
  const parte = (situacao: keyof typeof PARTES) => PARTES[situacao]
  // A car with no known state gives undefined here and not null, which is what the last check on
  // car n expects.
  const conhecido = async (id: string) =>
    (await banco.ler<EstadoConhecidoDoVeiculo>(`${RAIZ}/frota_estados/${id}`))?.anterior
  for (const id of ['m', 'n']) await guardar(`veiculos/${id}`, { placa: `MMM1A1${id}`, kmAtual: 900 })
  const doCarro = (veiculoId: string, feita: Feita) => ({ veiculoId, ...feita })
  const amassada = { capo: parte('avaria'), teto: parte('ok') }
  await vistoriar(motorista, 'm1', 'Retirada', doCarro('m', { combustivelPct: 75, partes: amassada }))
  const trocada = { capo: parte('ok'), teto: parte('avaria'), vigia: parte('avaria') }
  await vistoriar(motorista, 'm2', 'Devolução', doCarro('m', { km: 1050, combustivelPct: 25, partes: trocada }))
  // Esta conferiu uma das partes depois: dela, vale o que diz.
  await vistoriar(supervisor, 'm3', 'Mensal', doCarro('m', { km: 1050, partes: { vigia: parte('avaria') } }))
  await decidir(admin, 'm2', false)
  // The 25 % of fuel came from the refused m2, so the state falls back to the 75 % of m1, while id
  // and km come from m3.
  expect(await conhecido('m')).toMatchObject({ id: 'm3', km: 1050, combustivelPct: 75 })
  // The capo is damaged again because only m2 had marked it ok, and the teto disappears because
  // only m2 had marked it damaged. Vigia stays, confirmed by m3.
  expect(Object.keys((await conhecido('m'))!.partes).sort()).toEqual(['capo', 'vigia'])

  // As duas primeiras do carro: fica só o que diz o cadastro.
  await vistoriar(motorista, 'n1', 'Retirada', doCarro('n', { km: 1500, partes: trocada }))
  await vistoriar(motorista, 'n2', 'Devolução', doCarro('n', { km: 1550, partes: trocada }))
  await decidir(admin, 'n1', false)
  expect(await conhecido('n')).toMatchObject({ id: 'n2', km: 1550 })
  await decidir(admin, 'n2', false)
  // With both refused, no state is left and the car is back at the 900 km of its registration.
  expect([await conhecido('n'), (await carro('n'))!.kmAtual]).toEqual([undefined, 900])

  // O amassado de uma mensal antiga, já consertado, não volta por cima das muitas que vieram depois.
  await guardar('veiculos/o', { placa: 'OOO1A11' })
  // One inspection per day, starting 90 days ago, saved from the server without going through the
  // form: o0 is 90 days old and o23 is 67.
  const antiga = (n: number, feita: object) =>
    guardar(`vistorias/o${n}`, {
      veiculoId: 'o',
      tipo: 'Mensal',
      status: 'Aprovada',
      em: antes((90 - n) * 24 * HORA),
      ...feita,
    })
  await antiga(0, { partes: { capo: parte('avaria') } })
  // Only o1 says the capo is fine, and 21 others that don't mention it follow. The single Mensal,
  // o0, still shows the dent, so rebuilding the state from o0 without reaching o1 would bring it
  // back.
  for (let n = 1; n <= 22; n++)
    await antiga(n, { tipo: n % 2 ? 'Retirada' : 'Devolução', partes: n === 1 ? { capo: parte('ok') } : {} })
  await antiga(23, { tipo: 'Retirada', status: 'Pendente', partes: { capo: parte('avaria') } })
  // Changes only the status, and the merge keeps the rest. The refusal forces the state to be
  // worked out again from this long history.
  await guardar('vistorias/o23', { status: 'Reprovada' })
  expect((await conhecido('o'))!.partes).toEqual({})
})

test('a baixa própria é só de quem registrou, tem o direito e cuida do carro', async () => {
  await vistoriar(supervisor, 'e1', 'Retirada', { veiculoId: 'e' })
  const inteira =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII='
  const confirmar = (assinatura = inteira) =>
    noServidor<typeof import('./confirmarPropriaVistoria.funcao')>('confirmarPropriaVistoria', {
      nuvem: supervisor.nuvem,
    })({ vistoriaId: 'e1', assinatura, geo: null })
  // The supervisor made e1 and has not yet been given the right to confirm their own inspections.
  await expect(confirmar()).rejects.toMatchObject(NEGADO)
  await guardar(`usuarios/${uids.Operacional}`, { permissoes: { acoes: { frotaBaixaPropria: true } } })
  // The right has been granted by now, so this refusal is about the signature, cut to its first 60
  // characters.
  await expect(confirmar(inteira.slice(0, 60))).rejects.toThrow('não chegou inteiro')
  await confirmar()
  expect(await vistoria('e1')).toMatchObject({ status: 'Aprovada', confirmacaoPropria: true })
  await expect(confirmar()).rejects.toThrow('já foi decidida')
})

test('a vistoria de um carro não fica à espera de quem já não entra no sistema', async () => {
  // The person who left and the one who stayed, in the form the lists of names use. The uid lists
  // beside them must hold the same people.
  const [saiu, ficou] = ['sai', uids.Admin].map(uid => ({ uid, nome: uid }))
  await guardar('usuarios/sai', { role: 'Operacional', ativo: false })
  await guardar('veiculos/r', {
    placa: 'RRR1A11',
    recebedoresUids: ['sai'],
    recebedores: [saiu],
    responsaveisMensalUids: ['sai', uids.Admin],
    responsaveisMensal: [saiu, ficou],
  })
  // The general settings name someone who has no user record at all, besides the one who is
  // inactive. Both cases have to be cleared.
  await guardar('config/frota', {
    recebedoresUids: ['apagada'],
    recebedores: [{ uid: 'apagada', nome: 'Ana' }],
    mensal: { intervaloDias: 45, responsaveisUids: ['sai'], responsaveis: [saiu] },
  })
  await vistoriar(motorista, 'r1', 'Retirada', { veiculoId: 'r' })
  // The driver made r1, so the supervisor is not deciding on their own inspection. What stops them
  // is that the car still names someone else as receiver.
  await expect(decidir(supervisor, 'r1', true)).rejects.toMatchObject(NEGADO)
  await servidor.rotinas.rodar('quemJaNaoEntra', 'alfa')
  await decidir(supervisor, 'r1', true)
  // Only those who can no longer sign in are removed: the administrator stays in the monthly list,
  // and the 45-day interval below is untouched.
  expect(await carro('r')).toMatchObject({ recebedores: [], responsaveisMensal: [ficou] })
  expect(await banco.ler(`${RAIZ}/config/frota`)).toMatchObject({
    recebedores: [],
    mensal: { intervaloDias: 45, responsaveis: [] },
  })
})

test('um abastecimento é de quem o registra, nasce uma vez, e com sinal não leva um algarismo a mais', async () => {
  // By default the record names the administrator as driver whoever sends it, so the tests can see
  // when the server keeps that name and when it replaces it.
  const abastecer = (id: string, dados: object, pagina = motorista) =>
    gravarDocumento(em(pagina, `abastecimentos/${id}`), {
      veiculoId: 'a',
      em: antes(0),
      km: 1050,
      motoristaUid: uids.Admin,
      participantes: [uids.Colaborador],
      ...dados,
    })
  // Car a was left at 1040 km by the first test. A reading of 10,500 is 1,050 with one digit too
  // many, while the default 1,050 passes.
  await expect(abastecer('x', { km: 10_500 })).rejects.toThrow('O último km registrado')
  await expect(abastecer('x', { veiculoId: 'nenhum' })).rejects.toThrow('já não está no cadastro')
  await abastecer('x', { criadoPorUid: 'outro' })
  // Read without waiting for the triggers, so the fields have to be right as soon as the write is
  // accepted. Both the false author and the false driver have become the one who sent it.
  expect(await banco.ler(`${RAIZ}/abastecimentos/x`)).toMatchObject({
    criadoPorUid: uids.Colaborador,
    motoristaUid: uids.Colaborador,
    participantes: [uids.Colaborador],
  })
  // Quem cuida da frota lança também o de outra pessoa.
  await abastecer('y', {}, supervisor)
  // The supervisor may name another driver. The participants are worked out from author and
  // driver, and the one sent in the list is dropped.
  expect(await banco.ler(`${RAIZ}/abastecimentos/y`)).toMatchObject({
    motoristaUid: uids.Admin,
    participantes: [uids.Operacional, uids.Admin],
  })
  await expect(atualizarDocumento(em(admin, 'abastecimentos/x'), { litros: 1 })).rejects.toMatchObject(NEGADO)
})

test('quem abasteceu do próprio bolso vê o reembolso andar', async () => {
  await guardar('abastecimentos/f', { veiculoId: 'a', despesaCampoId: 'g', criadoPorUid: 'ana' })
  // The refuelling keeps its own copy of how the request stands. Reading just that record shows
  // whether the copy follows the other two collections.
  const pedido = async () =>
    (await banco.ler<{ pedidoDeReembolso: object }>(`${RAIZ}/abastecimentos/f`))!.pedidoDeReembolso
  await guardar('despesas_campo/g', { porUid: 'ana', situacao: 'pendente' })
  expect(await pedido()).toMatchObject({ situacao: 'pendente', reembolso: null })
  await guardar('despesas_campo/g', { situacao: 'aprovada', despesaId: 'h' })
  // The account points back to the request it came from, and the payment date on it becomes the
  // date of the refund.
  await guardar('despesas/h', { status: 'Pago', dataPagamento: '2026-01-05', origemCampo: { despesaCampoId: 'g' } })
  expect(await pedido()).toMatchObject({ situacao: 'aprovada', reembolso: { pago: true, em: '2026-01-05' } })
})

test('um abastecimento errado, só um Administrador o apaga, com a assinatura, e não com o reembolso pedido', async () => {
  // Deletes in one batch the refuelling and the records with the same id in the other collections
  // named, so a test can leave the signature out on purpose.
  const apagar = (pagina: PaginaDeTeste, id: string, ...colecoes: string[]) => {
    const lote = novoLote(pagina.banco)
    for (const colecao of ['abastecimentos', ...colecoes]) lote.apagar(em(pagina, `${colecao}/${id}`))
    return lote.confirmar()
  }
  const errado = { veiculoId: 'a', criadoPorUid: uids.Colaborador, participantes: [] }
  await guardar('abastecimentos/w', { ...errado, despesaCampoId: 'w' })
  await guardar('frota_assinaturas/w', { veiculoId: 'a', motorista: DESENHO, participantes: [] })
  await guardar('despesas/conta-w', { status: 'Pendente', origemCampo: { despesaCampoId: 'w' } })
  // Both a pending request and an approved one block the deletion as long as the account it led to
  // has not been cancelled.
  for (const situacao of ['pendente', 'aprovada']) {
    await guardar('despesas_campo/w', { porUid: uids.Colaborador, situacao, despesaId: 'conta-w' })
    await expect(apagar(admin, 'w', 'frota_assinaturas')).rejects.toThrow('O reembolso deste abastecimento')
  }
  await guardar('despesas/conta-w', { status: 'Cancelada' })
  expect(await banco.ler(`${RAIZ}/abastecimentos/w`)).toMatchObject({
    pedidoDeReembolso: { reembolso: { cancelado: true } },
  })
  await expect(apagar(supervisor, 'w', 'frota_assinaturas')).rejects.toMatchObject(NEGADO)
  // The administrator is refused when the signature is left behind: the two have to go in the same
  // batch.
  await expect(apagar(admin, 'w')).rejects.toMatchObject(NEGADO)
  await apagar(admin, 'w', 'frota_assinaturas')
  expect(await banco.ler(`${RAIZ}/frota_assinaturas/w`)).toBeNull()
  // A de uma vistoria, ninguém a apaga.
  const daVistoria = novoLote(admin.banco).apagar(em(admin, 'frota_assinaturas/a1'))
  await expect(daVistoria.confirmar()).rejects.toMatchObject(NEGADO)
})

test('um relatório sabe como cada carro chegou ao primeiro dia dele', async () => {
  await guardar('veiculos/q', { placa: 'QQQ1A11' })
  const dia = (n: number) => `2026-03-${String(n).padStart(2, '0')}T12:00:00.000Z`
  const lida = { veiculoId: 'q', status: 'Aprovada', motoristaUid: 'ana' }
  // Saved without triggers, as plain history with fixed dates, so that nothing is derived from it
  // for the car.
  await banco.semGatilhos().gravar(`${RAIZ}/vistorias/q1`, { ...lida, tipo: 'Retirada', em: dia(1), km: 100 })
  await banco.semGatilhos().gravar(`${RAIZ}/vistorias/q2`, { ...lida, tipo: 'Mensal', em: dia(2), km: 150 })
  await banco
    .semGatilhos()
    .gravar(`${RAIZ}/vistorias/q3`, { ...lida, tipo: 'Devolução', em: dia(3), km: 900, status: 'Reprovada' })
  await banco.semGatilhos().gravar(`${RAIZ}/vistorias/q4`, { ...lida, tipo: 'Devolução', em: dia(9), km: 300 })
  for (const [id, n, tanqueCheio] of [
    ['f1', 1, true],
    ['f2', 2, true],
    ['f3', 3, false],
  ] as const)
    await guardar(`abastecimentos/${id}`, { veiculoId: 'q', em: dia(n), km: 100 + n, litros: 10, tanqueCheio })

  const ler = (pagina: PaginaDeTeste) =>
    noServidor<typeof import('./leiturasDeAntes.funcao')>('leiturasDeAntes', { nuvem: pagina.nuvem })({
      dia: '2026-03-05',
    })
  const { vistorias, abastecimentos } = await ler(supervisor)
  const doCarro = <R extends { id: string; veiculoId: string }>(lidos: R[]) =>
    lidos.filter(({ veiculoId }) => veiculoId === 'q').map(({ id }) => id)
  // For a report starting on day 5, q3 is left out as refused and q4 as later. Of the refuellings,
  // f3 is the latest and f2 the latest with a full tank; f1 was also full, but f2 supersedes it.
  expect([doCarro(vistorias), doCarro(abastecimentos)]).toEqual([
    ['q1', 'q2'],
    ['f3', 'f2'],
  ])
  // Quem nunca enche o tanque também chegou a este dia com um km.
  await guardar('veiculos/s', { placa: 'SSS1A11' })
  await guardar('abastecimentos/s1', { veiculoId: 's', em: dia(4), km: 700, litros: 10, tanqueCheio: false })
  expect((await ler(supervisor)).abastecimentos).toContainEqual(expect.objectContaining({ id: 's1', km: 700 }))
  await expect(ler(motorista)).rejects.toMatchObject(NEGADO)
})

test('corrigido um km digitado mil a mais, o relatório, a ficha, os usos e as planilhas contam o mesmo', async () => {
  await guardar('veiculos/k', { placa: 'KKK1A11', kmAtual: 900 })
  await vistoriar(motorista, 'k1', 'Retirada', { veiculoId: 'k', em: antes(48 * HORA) })
  // Leaves at 1000 km and returns at 2040, a thousand too many. Corrected to 1040, the trip is 40
  // km.
  await vistoriar(motorista, 'k2', 'Devolução', { veiculoId: 'k', km: 2040 })
  const corrigir = noServidor<typeof import('./corrigirKmDoVeiculo.funcao')>('corrigirKmDoVeiculo', {
    nuvem: admin.nuvem,
  })
  await corrigir({ veiculoId: 'k', km: 1040, motivo: 'Um algarismo trocado' })

  const doCarro = await banco.buscar(`${RAIZ}/vistorias`, { filtros: [['veiculoId', '==', 'k']] })
  const vistorias = doCarro.map(dados => lerVistoria(dados, dados.id))
  // The dates are wide enough to take in everything, so the four counts differ only in how each
  // one adds up the same inspections.
  const registros = { de: '2000-01-01', ate: '9999-12-31', vistorias, abastecimentos: [], manutencoes: [] }
  const ficha = fichaDoVeiculo({ ...registros, veiculoId: 'k', retiradasAbertas: [] })
  const { ranking } = painelDaFrota({
    ...registros,
    veiculos: [lerVeiculo(await carro('k'), 'k')],
    avariasDe: () => 0,
    config: lerConfigDaFrota(null),
    hoje: '',
  })
  const { pessoas } = usoPorPessoa({ ...registros, veiculos: [] })
  const [linha] = linhasDaPlanilhaDeUsos(resumosDosUsos(ficha.usos, [], 0))
  // The vehicle's sheet, the fleet panel, the use per person and the spreadsheet each reach the km
  // in their own way, and all must give 1040 less 1000.
  expect([ficha.kmRodado, ranking[0]!.km, pessoas[0]!.km, linha!['Km rodados']]).toEqual([40, 40, 40, 40])
})
