import { documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { modeloDoPronto, modelosProntos } from '../prontos/modelosProntos'

const servidor = await abrirServidorDosTestes()
const { banco, uids, arquivos } = servidor
const RAIZ = 'orgs/alfa'
const rh = await abrirPagina(servidor, 'RH')
const operacao = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([rh.fechar(), operacao.fechar()]))

const registrar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./registrarCrachasEmitidos.funcao')>('registrarCrachasEmitidos', { nuvem })
const confirmar = noServidor<typeof import('./confirmarCrachasImpressos.funcao')>('confirmarCrachasImpressos', rh)
const verificar = noServidor<typeof import('./verificarCracha.funcao')>('verificarCracha', rh)

const HOJE = hoje()
const comQr = modelosProntos.find(({ id }) => id === 'minimo')!
const modelo = (id: string, paraVigilante: boolean) => ({
  ...modeloDoPronto(comQr, { cor: '', nome: id, empresaId: 'e1', paraVigilante }),
  id,
})
const ASSINATURA = { nome: 'Helena', rubricaDataUrl: 'data:image/png;base64,AA==', atualizadaEm: '', atualizadaPor: '' }
const modelos = [modelo('guarda', true), modelo('comum', false)]
const pedido = (...funcionarioIds: string[]) => ({
  empresaId: 'e1',
  modeloId: 'guarda',
  funcionarioIds,
  emissaoISO: HOJE,
})
const conferir = (caminho = '') => {
  const [, , orgId = '', token = ''] = caminho.split('/')
  return verificar({ orgId, token })
}

beforeAll(async () => {
  await banco.gravar(`${RAIZ}/empresas/e1`, { nome: 'Atalaia', cnpj: '' })
  await banco.gravar(`${RAIZ}/empresas/e2`, { nome: 'Maré', cnpj: '' })
})
beforeEach(async () => {
  await banco.gravar(`${RAIZ}/config/crachas`, { modelos, assinaturas: { e1: ASSINATURA } })
  const ficha = {
    empresaId: 'e1',
    cargo: 'Vigilante',
    status: 'Ativo',
    cnvNumero: '123',
    cnvValidade: somarDias(HOJE, 9),
  }
  for (const id of ['ana', 'bia']) await banco.gravar(`${RAIZ}/funcionarios/${id}`, { ...ficha, nome: id })
  await banco.gravar(`${RAIZ}/funcionarios/caio`, { nome: 'caio', empresaId: 'e2', status: 'Ativo' })
})

test('o QR conta quem é, até o crachá ser trocado ou a pessoa sair', async () => {
  const foto = await arquivos.guardar({ caminho: `${RAIZ}/funcionarios/ana/f.png`, bytes: fotoDeExemplo('ana') })
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { fotoUrl: arquivos.endereco(foto) })
  const primeiro = await registrar(rh)(pedido('ana', 'bia', 'ana'))
  expect(primeiro.loteId).toMatch(/^[0-9a-f]{20}$/)
  expect(Object.keys(primeiro.caminhos)).toEqual(['ana', 'bia'])
  const valido = await conferir(primeiro.caminhos.ana)
  expect(valido).toMatchObject({ estado: 'valido', nome: 'ana', empresa: 'Atalaia', cnv: '123', emitidoEm: HOJE })
  expect(valido.foto).toMatch(/[?&]ate=\d+/)

  const segundo = await registrar(rh)(pedido('ana'))
  expect(await conferir(primeiro.caminhos.ana)).toMatchObject({ estado: 'valido' })
  expect(await confirmar({ loteId: segundo.loteId })).toEqual({ revogados: 1 })
  // A resposta repetida da primeira impressão não derruba o que veio depois dela.
  expect(await confirmar({ loteId: primeiro.loteId })).toEqual({ revogados: 0 })
  const antigo = await conferir(primeiro.caminhos.ana)
  expect(antigo).toMatchObject({ estado: 'revogado', nome: 'ana' })
  expect([antigo.foto, antigo.cnv]).toEqual([undefined, undefined])
  expect(await conferir(segundo.caminhos.ana)).toMatchObject({ estado: 'valido' })
  expect(await conferir(primeiro.caminhos.bia)).toMatchObject({ estado: 'valido' })

  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { desligamentoEm: somarDias(HOJE, -1) })
  expect(await conferir(segundo.caminhos.ana)).toMatchObject({ estado: 'desligado' })
  await banco.atualizar(`${RAIZ}/funcionarios/bia`, { empresaId: 'e2' })
  expect(await conferir(primeiro.caminhos.bia)).toMatchObject({ estado: 'desligado', empresa: 'Atalaia' })
})

test('de quem passa para outra empresa do grupo, vale o crachá dela até ao último dia, e o novo já antes', async () => {
  const daOutra = { ...modelos[1]!, id: 'novo', empresaId: 'e2' }
  await banco.atualizar(`${RAIZ}/config/crachas`, { modelos: [...modelos, daOutra] })
  const antigo = (await registrar(rh)(pedido('ana'))).caminhos.ana
  const mudar = (ultimoDia: string) =>
    banco.atualizar(`${RAIZ}/funcionarios/ana`, {
      empresaId: 'e2',
      empresasAnteriores: [{ empresaId: 'e1', ate: ultimoDia.slice(0, 7), ultimoDia, transferenciaId: 't' }],
    })
  await mudar(HOJE)
  const impressao = await registrar(rh)({ ...pedido('ana'), empresaId: 'e2', modeloId: 'novo' })
  const novo = impressao.caminhos.ana
  const estados = async () => [(await conferir(antigo)).estado, (await conferir(novo)).estado]
  expect(await confirmar({ loteId: impressao.loteId })).toEqual({ revogados: 0 })
  expect(await estados()).toEqual(['valido', 'valido'])
  await mudar(somarDias(HOJE, -1))
  expect(await estados()).toEqual(['desligado', 'valido'])
})

const SAIU_EM = somarDias(HOJE, -30)
const contratosAnteriores = [{ admissao: '2024-01-02', desligamentoEm: SAIU_EM, matricula: '1' }]
const passagem = (empresaId: string, ultimoDia: string) => ({
  ...{ empresaId, ultimoDia },
  ...{ ate: ultimoDia.slice(0, 7), transferenciaId: 't' },
})

test.each([
  ['foi readmitida', { contratosAnteriores, admissao: somarDias(HOJE, -2) }],
  ['vai ser readmitida', { contratosAnteriores, admissao: somarDias(HOJE, 9) }],
  [
    'foi para outra empresa e voltou',
    { empresasAnteriores: [passagem('e1', SAIU_EM), passagem('e2', somarDias(HOJE, -3))] },
  ],
])('de quem %s, o crachá de antes de sair não volta a valer; o novo vale', async (_, campos) => {
  const antigo = (await registrar(rh)({ ...pedido('ana'), emissaoISO: somarDias(SAIU_EM, -9) })).caminhos.ana
  expect((await conferir(antigo)).estado).toBe('valido')
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, campos)
  const novo = (await registrar(rh)(pedido('ana'))).caminhos.ana
  expect([(await conferir(antigo)).estado, (await conferir(novo)).estado]).toEqual(['desligado', 'valido'])
})

test('a ficha nova de quem saiu e voltou não faz valer o crachá da antiga, ao juntá-las', async () => {
  const antigo = (await registrar(rh)({ ...pedido('ana'), emissaoISO: somarDias(SAIU_EM, -9) })).caminhos.ana
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { desligamentoEm: SAIU_EM, status: 'Desligado' })
  await banco.atualizar(`${RAIZ}/funcionarios/bia`, { admissao: somarDias(HOJE, -2) })
  const doRegistro = (await registrar(rh)(pedido('bia'))).caminhos.bia
  const { ok } = await noServidor<typeof import('@/cadastro/servidor/fichaDeColaborador.funcao')>(
    'fichaDeColaborador',
    rh,
  )({ orgId: 'alfa', acao: 'juntar', manterId: 'bia', sairId: 'ana' })
  expect(ok).toBe(true)
  expect([(await conferir(antigo)).estado, (await conferir(doRegistro)).estado]).toEqual(['desligado', 'valido'])
})

test('quem passa a trabalhar por diária fica sem crachá; quem mudou de nome ou de função mostra também os de hoje', async () => {
  const { caminhos } = await registrar(rh)(pedido('ana', 'bia'))
  const comOsDeHoje = ['nomeDeHoje', 'funcaoDeHoje']
  for (const chave of comOsDeHoje) expect(await conferir(caminhos.bia)).not.toHaveProperty(chave)
  await banco.atualizar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia Lima', cargo: 'Porteira' })
  expect(await conferir(caminhos.bia)).toMatchObject({
    ...{ estado: 'valido', nome: 'bia', funcao: 'Vigilante' },
    ...{ nomeDeHoje: 'Bia Lima', funcaoDeHoje: 'Porteira' },
  })
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { vinculo: 'Freelancer' })
  expect((await conferir(caminhos.ana)).estado).toBe('desligado')
  await expect(registrar(rh)(pedido('ana'))).rejects.toThrow('trabalha por diária')
})

test('vence com a carteira que está impressa; o que não é de um crachá é inexistente', async () => {
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { cnvValidade: somarDias(HOJE, -1) })
  const { caminhos } = await registrar(rh)(pedido('ana'))
  expect(await conferir(caminhos.ana)).toMatchObject({ estado: 'vencido' })
  const comum = await registrar(rh)({ ...pedido('ana'), modeloId: 'comum' })
  expect(await conferir(comum.caminhos.ana)).toMatchObject({ estado: 'valido' })
  const inexistentes = [
    caminhos.ana!.slice(0, -1),
    caminhos.ana!.replace('/alfa/', '/beta/'),
    '/cracha/alfa/../../x',
    '/cracha//',
  ]
  for (const caminho of inexistentes) expect((await conferir(caminho)).estado).toBe('inexistente')
})

test('os modelos são de quem abre a tela; os crachás registrados, só do servidor', async () => {
  const { caminhos } = await registrar(rh)(pedido('ana'))
  expect(Object.keys(caminhos)).toEqual(['ana'])
  const [cracha] = await banco.buscar(`${RAIZ}/crachas_emitidos`)
  const ler = ({ banco: daPagina }: PaginaDeTeste, caminho: string) =>
    lerDocumento(documentoPorCaminho(daPagina, `${RAIZ}/${caminho}`), { de: 'servidor' }).then(lido => lido.exists())
  expect(await ler(rh, 'config/crachas')).toBe(true)
  expect(await ler(operacao, 'config/crachas').catch(() => false)).toBe(false)
  expect(await ler(rh, `crachas_emitidos/${cracha!.id}`).catch(() => false)).toBe(false)
  await expect(
    gravarDocumento(documentoPorCaminho(operacao.banco, `${RAIZ}/config/crachas`), {}),
  ).rejects.toMatchObject({
    code: 'permission-denied',
  })
})

test('quem cuida de uma empresa não mexe nos modelos nem na assinatura das outras', async () => {
  const config = documentoPorCaminho(rh.banco, `${RAIZ}/config/crachas`)
  const daOutra = { ...modelos[1]!, id: 'outra', empresaId: 'e2' }
  const assinaturas = { e1: ASSINATURA, e2: ASSINATURA }
  await banco.gravar(`${RAIZ}/config/crachas`, { modelos: [...modelos, daOutra], assinaturas })
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { empresasPermitidas: ['e1'] } })
  const nova = { ...ASSINATURA, nome: 'Outro' }
  for (const proibida of [
    { modelos, assinaturas },
    { modelos: [...modelos, { ...daOutra, empresaId: 'e1' }], assinaturas },
    { modelos: [...modelos, daOutra], assinaturas: { e1: ASSINATURA, e2: nova } },
  ])
    await expect(gravarDocumento(config, proibida)).rejects.toMatchObject({ code: 'permission-denied' })
  await gravarDocumento(config, { modelos: [modelos[0]!, daOutra], assinaturas: { ...assinaturas, e1: nova } })
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: {} })
})

test('quem só consulta não esvazia os modelos, não registra crachás nem derruba os antigos', async () => {
  const { loteId } = await registrar(rh)(pedido('ana'))
  const acoes = { inserir: false, editar: false, excluir: false }
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { acoes } })
  const config = documentoPorCaminho(rh.banco, `${RAIZ}/config/crachas`)
  const proibidos = [gravarDocumento(config, { modelos: [] }), registrar(rh)(pedido('ana')), confirmar({ loteId })]
  const negado = { code: 'permission-denied' }
  await Promise.all(proibidos.map(proibido => expect(proibido).rejects.toMatchObject(negado)))
  // A quem pode editar, a tela oferece também o primeiro modelo.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { acoes: { ...acoes, editar: true } } })
  await banco.apagar(`${RAIZ}/config/crachas`)
  await gravarDocumento(config, { modelos })
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: {} })
})

test('o servidor recusa o que a tela deixaria de fora', async () => {
  await expect(registrar(operacao)(pedido('ana'))).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(registrar(rh)(pedido('caio'))).rejects.toThrow('não é de Atalaia')
  await expect(registrar(rh)({ ...pedido('ana'), modeloId: 'outro' })).rejects.toThrow('não está guardado')
  await banco.atualizar(`${RAIZ}/funcionarios/bia`, { desligamentoEm: somarDias(HOJE, -3) })
  await expect(registrar(rh)(pedido('bia'))).rejects.toThrow('já saiu da empresa')
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { empresasPermitidas: ['e2'] } })
  await expect(registrar(rh)(pedido('ana'))).rejects.toThrow('Empresa não encontrada.')
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: {} })
  await banco.gravar(`${RAIZ}/config/crachas`, { modelos })
  await expect(registrar(rh)(pedido('ana'))).rejects.toThrow('não tem a assinatura do responsável guardada')
  await expect(registrar(rh)({ ...pedido('ana'), modeloId: 'comum' })).resolves.toBeTruthy()
})
