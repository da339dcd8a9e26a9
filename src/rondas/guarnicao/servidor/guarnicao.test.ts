import { documentoPorCaminho, gravarDocumento, horaDoServidor, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { guardarSenha } from '@nuvem/servidor/contas/senhas'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { caminhoDoAcompanhamento, destinoDaEscolta } from '../../cliente/servidor/acompanhamento'
import type { Escolta } from '../../escolta/tipos'
import { montarEventoDeEscolta } from '../eventoDeEscolta'

const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis })
const { banco, uids, gatilhos, links } = servidor
const RAIZ = 'orgs/alfa'
const NEGADO = { code: 'permission-denied' }
const CHEFE = uids.Colaborador
const MOTORISTA = uids.Operacional
const chefe = await abrirPagina(servidor, 'Colaborador')
const motorista = await abrirPagina(servidor, 'Operacional')
const rh = await abrirPagina(servidor, 'RH')
afterAll(() => Promise.all([chefe.fechar(), motorista.fechar(), rh.fechar(), smtp.fechar()]))

const ASSINATURA = assinaturaDeExemplo('Ana')
const em = (pagina: PaginaDeTeste, caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`)
const ler = async () => (await banco.ler<Escolta>(`${RAIZ}/escoltas/m1`))!
const agir = (pagina: PaginaDeTeste, acao: string, dados: object = {}) =>
  noServidor<typeof import('../../escolta/servidor/escoltaAcao.funcao')>(
    'escoltaAcao',
    pagina,
  )({
    acao,
    escoltaId: 'm1',
    ...dados,
  })
const foto = (uid: string, nome: string) => `${RAIZ}/escoltas/${uid}/m1/${nome}.jpg`

const tripulante = (uid: string, funcionarioId: string, papel: string, n: number) => ({
  uid,
  funcionarioId,
  nome: funcionarioId === 'f1' ? 'Ana Lima' : 'Rui Sá',
  veiculoId: 'v1',
  papel,
  armaId: `a${n}`,
  armaDesc: `Arma ${n}`,
  coleteId: `c${n}`,
  coleteDesc: `Colete ${n}`,
})

await Promise.all([
  banco.atualizar(`${RAIZ}/usuarios/${CHEFE}`, { funcionarioId: 'f1' }),
  banco.atualizar(`${RAIZ}/usuarios/${MOTORISTA}`, { funcionarioId: 'f2' }),
  ...['f1', 'f2'].flatMap((id, i) => [
    banco.gravar(`${RAIZ}/funcionarios/${id}`, {
      nome: id,
      status: 'Ativo',
      cnvValidade: '2999-01-01',
      cursoEscoltaValidade: '2999-01-01',
    }),
    banco.gravar(`${RAIZ}/biometria/${id}`, { funcionarioId: id, ativo: true, descriptor: [i] }),
    banco.gravar(`${RAIZ}/ativos/a${i + 1}`, {
      categoria: 'Arma de fogo',
      especificacoes: { validadeCR: '2999-01-01' },
    }),
    banco.gravar(`${RAIZ}/ativos/c${i + 1}`, {
      categoria: 'Colete balístico',
      especificacoes: { validadeCA: '2999-01-01' },
    }),
  ]),
  banco.gravar(`${RAIZ}/veiculos/v1`, { placa: 'ABC1D23', situacao: 'ativo' }),
])
const lugar = { nome: 'Porto', endereco: '', lat: -22.9, lng: -43.2 }
await banco.gravar(`${RAIZ}/escoltas/m1`, {
  codigo: 'ESC-1',
  status: 'planejada',
  clienteId: 'k1',
  clienteNome: 'Porto Seco',
  carga: { descricao: 'Carga' },
  origem: lugar,
  destino: lugar,
  saidaPrevista: `${hoje()}T22:00`,
  ufAutorizada: 'RJ',
  viaturas: [{ veiculoId: 'v1', placa: 'ABC1D23', nome: 'SUV' }],
  equipe: [tripulante(CHEFE, 'f1', 'chefe', 1), tripulante(MOTORISTA, 'f2', 'motorista', 2)],
  equipeUids: [CHEFE, MOTORISTA],
  confirmacaoFacial: true,
  baixaPeloCliente: true,
  temContraSenha: true,
})

const cautela = (uid: string, momento: 'saida' | 'volta', mais: object = {}) => ({
  momento,
  cargas: 2,
  pessoa: 'Marta da base',
  fotos: { arma: foto(uid, 'a'), colete: foto(uid, 'c'), municao: foto(uid, 'm') },
  ...mais,
})
const vistoria = (id: string, tipo: string, mais: object = {}) =>
  banco.gravar<string>(`${RAIZ}/vistorias/${id}`, {
    modeloVistoria: 2,
    veiculoId: 'v1',
    tipo,
    motoristaUid: MOTORISTA,
    em: agoraEmISO(),
    ...mais,
  })
const evento = (pagina: PaginaDeTeste, id: string, campos: object = {}) =>
  gravarDocumento(em(pagina, `escoltas_eventos/${id}`), {
    ...montarEventoDeEscolta({ escoltaId: 'm1', tipo: 'parada', motivo: 'banheiro' }, { uid: CHEFE, nome: 'Ana' }),
    criadoEm: horaDoServidor(),
    ...campos,
  })

test('só sai com o material de cada um, a viatura vistoriada e todos os rostos; e quem inicia é o chefe', async () => {
  await expect(agir(rh, 'cautela', cautela(uids.RH, 'saida'))).rejects.toMatchObject(NEGADO)
  await expect(evento(chefe, 'cedo')).rejects.toMatchObject(NEGADO)
  await expect(agir(chefe, 'iniciar')).rejects.toThrow('Ana Lima ainda não confirmou a arma e o colete.')

  await expect(agir(chefe, 'cautela', cautela(CHEFE, 'saida', { pessoa: 'Al' }))).rejects.toThrow('Diga quem entregou')
  await expect(agir(chefe, 'cautela', cautela(MOTORISTA, 'saida'))).rejects.toThrow('não é desta missão')
  await agir(chefe, 'cautela', cautela(CHEFE, 'saida', { armaId: 'outra' }))
  await agir(motorista, 'cautela', cautela(MOTORISTA, 'saida'))
  expect((await ler()).cautelaSaida[CHEFE]).toMatchObject({ armaId: 'a1', coleteDesc: 'Colete 1', integra: null })

  const ligar = (vistoriaId: string, tipo = 'Retirada') =>
    agir(motorista, 'ligarVistoria', { veiculoId: 'v1', vistoriaId, tipo })
  await expect(ligar('vr')).rejects.toThrow('ainda não chegou')
  await vistoria('de-outra', 'Retirada', { finalidade: { tipo: 'escolta', escoltaId: 'm2' } })
  await expect(ligar('de-outra')).rejects.toThrow('não é a desta viatura')
  await vistoria('vr', 'Retirada', { finalidade: { tipo: 'escolta', escoltaId: 'm1' } })
  await ligar('vr')
  await ligar('vr')

  await expect(agir(motorista, 'rostos')).rejects.toMatchObject(NEGADO)
  expect(await agir(chefe, 'rostos')).toEqual({
    rostos: [
      { funcionarioId: 'f1', nome: 'Ana Lima', descriptor: [0] },
      { funcionarioId: 'f2', nome: 'Rui Sá', descriptor: [1] },
    ],
  })
  const rosto = (funcionarioId: string, distancia = 0.3) => ({
    funcionarioId,
    distancia,
    foto: foto(CHEFE, funcionarioId),
  })
  const iniciar = (...rostos: object[]) => agir(chefe, 'iniciar', { rostos })
  // A guarnição é menor que a da lei, e ninguém assumiu por isso.
  await expect(iniciar(rosto('f1'), rosto('f2'))).rejects.toThrow('guarnição de 2')
  await banco.atualizar(`${RAIZ}/escoltas/m1`, { guarnicaoReduzida: { porNome: 'Marta', em: agoraEmISO() } })
  // Ficou por sair, e a CNV venceu à espera.
  const aCnvVence = (dia: string) => banco.atualizar(`${RAIZ}/funcionarios/f2`, { cnvValidade: dia })
  await banco.atualizar(`${RAIZ}/escoltas/m1`, { saidaPrevista: '2020-01-01T22:00' })
  await aCnvVence('2020-01-02')
  await expect(iniciar(rosto('f1'), rosto('f2'))).rejects.toThrow('CNV vencida em 02/01/2020')
  await aCnvVence('2999-01-01')
  await expect(iniciar(rosto('f1'))).rejects.toThrow('Falta conferir o rosto de Rui Sá.')
  await expect(iniciar(rosto('f1'), rosto('f2', 0.7))).rejects.toThrow('Falta conferir o rosto de Rui Sá.')
  // A de hoje tem a mesma arma, ainda que esta devesse ter saído há anos.
  const deHoje = { status: 'em_rota', saidaPrevista: `${hoje()}T01:00`, equipe: [tripulante('u9', 'f9', 'chefe', 1)] }
  await banco.gravar(`${RAIZ}/escoltas/de-hoje`, deHoje)
  await expect(iniciar(rosto('f1'), rosto('f2'))).rejects.toThrow('já está em outra escolta')
  await banco.atualizar(`${RAIZ}/escoltas/de-hoje`, { status: 'encerrada' })
  await expect(agir(motorista, 'iniciar')).rejects.toMatchObject(NEGADO)
  await iniciar(rosto('f1'), rosto('f2'))
  expect(await ler()).toMatchObject({ status: 'em_rota', rostosNoInicio: [{ nome: 'Ana Lima' }, { nome: 'Rui Sá' }] })
  await expect(iniciar()).rejects.toThrow('A missão está em rota.')
})

test('o telefone só acrescenta o que houve, em nome de quem entrou, e a guarnição toda o lê', async () => {
  await evento(chefe, 'p1', { uid: 'outro', criadoEm: '2020-01-01' })
  await gatilhos.esperar()
  expect(await banco.ler(`${RAIZ}/escoltas_eventos/p1`)).toMatchObject({
    uid: CHEFE,
    equipeUids: [CHEFE, MOTORISTA],
    clienteId: 'k1',
    criadoEm: expect.objectContaining({ seconds: expect.any(Number) }),
  })
  expect((await lerDocumento(em(chefe, 'escoltas_eventos/p1'))).exists()).toBe(true)
  for (const proibido of [
    { tipo: 'iniciada' },
    { texto: 'x'.repeat(1001) },
    { fotos: [foto(MOTORISTA, 'alheia')] },
    { escoltaId: 'm2' },
  ])
    await expect(evento(chefe, `n${JSON.stringify(proibido).length}`, proibido)).rejects.toMatchObject(NEGADO)
  await expect(evento(chefe, 'p1', { motivo: 'outro' })).rejects.toMatchObject(NEGADO)
  await expect(evento(rh, 'p2')).rejects.toMatchObject(NEGADO)
})

test('entregue, o material e a viatura voltam antes de encerrar', async () => {
  await expect(agir(chefe, 'cautela', cautela(CHEFE, 'volta', { integra: true }))).rejects.toThrow('depois da entrega')
  const recebedor = { nome: 'Carlos', documento: '', foto: '', assinaturaPng: '' }
  await expect(agir(chefe, 'entregar', { recebedor })).rejects.toThrow('Peça a assinatura')
  await agir(chefe, 'entregar', { recebedor: { ...recebedor, assinaturaPng: ASSINATURA } })
  await expect(agir(chefe, 'encerrar')).rejects.toThrow('Ana Lima ainda não devolveu')
  await agir(chefe, 'cautela', cautela(CHEFE, 'volta', { integra: true, avaria: 'sobra' }))
  const comAvaria = cautela(MOTORISTA, 'volta', { integra: false })
  await expect(agir(motorista, 'cautela', comAvaria)).rejects.toThrow('Descreva o que o material tem')
  await agir(motorista, 'cautela', { ...comAvaria, avaria: 'Mira torta' })
  expect((await ler()).cautelaVolta).toMatchObject({ [CHEFE]: { avaria: '' }, [MOTORISTA]: { avaria: 'Mira torta' } })
  await expect(agir(chefe, 'encerrar')).rejects.toThrow('ABC1D23: falta a vistoria de devolução.')
  await vistoria('vd', 'Devolução')
  await agir(motorista, 'ligarVistoria', { veiculoId: 'v1', vistoriaId: 'vd', tipo: 'Devolução' })
  await agir(chefe, 'encerrar')
  expect(await ler()).toMatchObject({ status: 'encerrada', vistorias: { v1: { retiradaId: 'vr', devolucaoId: 'vd' } } })
})

test('o cliente abre com o código, e dá a baixa uma vez com a contra-senha; cinco erradas esperam', async () => {
  const caminho = caminhoDoAcompanhamento('alfa', 'm1')
  await banco.gravar(caminho, { emails: ['bia@porto.example'], contraSenha: await guardarSenha('girassol') })
  const token = await links.criar(destinoDaEscolta('alfa', 'm1'), 1)
  const publica = noServidor<typeof import('../../cliente/servidor/escoltaPublica.funcao')>('escoltaPublica', chefe)
  expect(await publica({ acao: 'abrir', token, sessao: '' })).toEqual({ precisaDeCodigo: true })

  const email = 'bia@porto.example'
  for (const quem of ['estranho@x.example', email]) await publica({ acao: 'pedirCodigo', token, email: quem })
  const [carta] = await vi.waitFor(() => (smtp.cartas.length ? smtp.cartas : expect.fail('sem carta')))
  expect(carta!.para).toEqual([email])
  const codigo = /\b\d{6}\b/.exec(carta!.texto)![0]
  const { sessao = '' } = await publica({ acao: 'confirmar', token, email, codigo })
  const { relatorio } = await publica({ acao: 'abrir', token, sessao })
  expect(relatorio).toMatchObject({ codigo: 'ESC-1', status: 'encerrada', podeDarBaixa: true, posicao: null })
  for (const segredo of ['Ana Lima', 'Arma 1', 'girassol']) expect(JSON.stringify(relatorio)).not.toContain(segredo)

  const baixa = { acao: 'baixa', token, sessao, nome: 'Bia', documento: '', assinaturaPng: ASSINATURA } as const
  await expect(publica({ ...baixa, sessao: 'x', contraSenha: 'girassol' })).rejects.toMatchObject(NEGADO)
  for (let i = 0; i < 5; i++)
    await expect(publica({ ...baixa, contraSenha: 'rosa' })).rejects.toThrow('A contra-senha não confere')
  await expect(publica({ ...baixa, contraSenha: 'girassol' })).rejects.toThrow('Espere 15 min')
  await banco.atualizar(caminho, { contraSenhaEsperaAte: Date.now() - 1 })
  const feita = await publica({ ...baixa, contraSenha: ' girassol ' })
  expect(feita.relatorio).toMatchObject({ podeDarBaixa: false, baixa: { por: 'cliente', nome: 'Bia' } })
  expect((await ler()).baixa).toMatchObject({ por: 'cliente', assinaturaPng: ASSINATURA })
  await expect(publica({ ...baixa, contraSenha: 'girassol' })).rejects.toThrow('já foi dada')
})
