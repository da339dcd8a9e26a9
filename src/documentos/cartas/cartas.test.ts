import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Lotacao } from '@/escalas/tipos'
import type { CartaDeApresentacao } from '../tipos'
import { cartaDeExemplo } from './cartaDeExemplo'
import { fraseDaEmissao } from './emitirCarta'
import { enderecoEmUmaLinha } from './enderecoEmUmaLinha'
import { aoTrocarDePosto } from './horarioNoPosto'
import { filtrarCartas, opcoesDosFiltrosDasCartas, pessoasDasCartas, SEM_FILTROS } from './listaDasCartas'
import { assinaturaDoLugar, excessoDeTextoDaCarta, papelDaCarta } from './papelDaCarta'
import { type FormularioDaCarta, validarCarta } from './validarCarta'

const FORM: FormularioDaCarta = {
  data: '2026-10-21',
  local: 'Rio',
  motivo: 'efetivo',
  motivoOutro: 'nada',
  inicio: '2026-10-22',
  fim: '',
  horario: '07:00 às 19:00',
  escala: '12x36',
  observacao: 'linha\r\noutra\rfim ',
  destinatario: { nome: 'Aurora', posto: 'Portaria', endereco: '', aosCuidados: '' },
  mascararCpf: true,
}
const ANA = { id: 'ana', nome: 'Ana', cpf: '52998224725', empresaId: 'e1', cargo: 'Porteira' } as Funcionario
const EMPRESA = { id: 'e1', nome: 'Guarda', cnpj: '11222333000181', emailContato: 'rh@guarda.example' } as Empresa
const CADASTROS = { funcionario: ANA, posto: { id: 'p1', clienteId: 'c1' }, cliente: null, empresa: EMPRESA }

test('diz tudo o que falta, na ordem da tela', () => {
  const { problemas } = validarCarta(
    { ...FORM, motivo: 'outro', motivoOutro: '  ', fim: '2026-10-21', horario: ' ' },
    { ...CADASTROS, posto: null },
  )
  expect(problemas).toEqual([
    'Escolha o posto para onde a pessoa vai.',
    'O fim do período vem antes do início.',
    'Escreva o motivo — "Outro" não sai em branco no papel.',
    'Informe o horário (ex.: 07:00 às 19:00).',
  ])
})

test.each([
  ['o da escala dele lá', '07:00 às 19:00', 's', '19:00 às 07:00', '5x2'],
  ['nenhum, para quem lá vai pela primeira vez', '07:00 às 19:00', 'x', '', ''],
  ['o que se escreveu à mão', '08:00 às 12:00', 's', '08:00 às 12:00', '5x2'],
])('noutro posto, a carta propõe %s', (_, horario, novo, esperado, escala) => {
  const lotacao = (postoId: string, horaEntrada: string, horaSaida: string, tipoJornada: string) =>
    ({ postoId, horaEntrada, horaSaida, tipoJornada, status: 'Ativo' }) as Lotacao
  const lotacoes = [lotacao('n', '07:00', '19:00', '12x36'), lotacao('s', '19:00', '07:00', '5x2')]
  const deAntes = { postoId: 'n', horario, escala: '12x36' }
  expect(aoTrocarDePosto(deAntes, lotacoes, novo)).toEqual({ horario: esperado, escala })
})

test('guarda os cadastros como estão, com o CPF escondido e só a foto de endereço seguro', () => {
  const de = (fotoUrl: string) =>
    validarCarta({ ...FORM, fim: FORM.inicio }, { ...CADASTROS, funcionario: { ...ANA, fotoUrl } }).retrato
  expect(de('http://outro.example/a.png')).toMatchObject({
    clienteId: 'c1',
    motivoOutro: '',
    observacao: 'linha\noutra\nfim',
    pessoa: { cpf: '529.***.***-25', funcao: 'Porteira', fotoUrl: '' },
    empresa: { cnpj: '11.222.333/0001-81', email: 'rh@guarda.example' },
  })
  expect(de('https://fotos.example/a.png')?.pessoa.fotoUrl).toBe('https://fotos.example/a.png')
  const semZeros = validarCarta(FORM, { ...CADASTROS, funcionario: { ...ANA, cpf: '123456797' } }).retrato
  expect(semZeros?.pessoa.cpf).toBe('123.***.***-97')
})

test('o papel sai em duas vias, ou numa só com os lugares de assinar; cancelada, diz isso', () => {
  const carta = cartaDeExemplo()
  const marca = { cor: '#123456' }
  const duas = papelDaCarta(carta, { marca, vias: true })
  expect(duas).toContain('1ª via — do cliente')
  expect(duas).toContain('2ª via — da empresa')
  expect(duas).toContain('Emitida em 21/10/2026 às 10:32 por Equipe.')
  const recebe = { papel: 'cliente', resposta: 'ciencia', nome: 'Rui ', cargo: '' } as const
  const paraAssinar = papelDaCarta(carta, { marca, vias: true, lugaresEletronicos: [recebe] })
  expect(paraAssinar).toContain('data-lugar="assinatura_1"')
  expect(paraAssinar).not.toContain('1ª via')
  expect(assinaturaDoLugar(recebe, carta).nome).toBe('Recebido por: Rui')
  const cancelada = { ...carta, situacao: 'cancelada', motivoCancelamento: 'Erro' } as const
  expect(excessoDeTextoDaCarta(cancelada) - excessoDeTextoDaCarta(carta)).toBe(114)
  expect(papelDaCarta(cancelada, { marca })).toContain('Cancelada')
  const semContato = { ...carta, emitidaEmISO: '', empresa: { ...carta.empresa, telefone: '', email: '' } }
  expect(papelDaCarta(semContato, { marca })).not.toContain('Emitida em')
  expect(enderecoEmUmaLinha({ municipio: 'Niterói', uf: 'rj' })).toBe('Niterói/RJ')
})

test('a lista acha pelo número, junta a mesma pessoa e não conta a cancelada como enviada para assinar', () => {
  const assinando = { ...cartaDeExemplo(), assinatura: { envelopeId: 'x', enviadaEmISO: '', enviadaPor: '' } }
  const outra = { ...assinando, id: '12', numero: 12, situacao: 'cancelada' } as const
  const cartas = [assinando, outra]
  const achar = (filtros: Partial<typeof SEM_FILTROS>) =>
    filtrarCartas(cartas, { ...SEM_FILTROS, ...filtros }).map(({ id }) => id)
  expect(achar({ busca: '4821' })).toEqual(['4821'])
  expect(achar({ situacao: 'assinatura' })).toEqual(['4821'])
  expect(pessoasDasCartas(cartas)).toEqual([
    { id: 'funcionario-exemplo', nome: 'Marina Duarte Lopes', detalhe: 'mat. 1042 · Recepcionista' },
  ])
  const nada = () => undefined
  const opcoes = opcoesDosFiltrosDasCartas(cartas, { posto: nada, cliente: nada, empresa: nada })
  expect(opcoes.postoId[0]?.nome).toBe('Portaria principal · Condomínio Jardim das Acácias')
  expect(opcoes.situacao.map(({ nome }) => nome)).toEqual(['Enviada para assinar', 'Cancelada'])
})

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = 'orgs/alfa'
const rh = await abrirPagina(servidor, 'RH')
const admin = await abrirPagina(servidor, 'Admin')
const operacao = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([rh.fechar(), admin.fechar(), operacao.fechar()]))
const emitir = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./servidor/cartaEmitir.funcao')>('cartaEmitir', { nuvem })
const cancelar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./servidor/cancelarCarta.funcao')>('cancelarCarta', { nuvem })
const pedido = (chave: string) => ({ chave, funcionarioId: 'ana', postoId: 'p1', form: FORM })

beforeAll(async () => {
  await banco.gravar(`${RAIZ}/funcionarios/ana`, { ...ANA })
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
  await banco.gravar(`${RAIZ}/empresas/e1`, { ...EMPRESA })
})
beforeEach(async () => {
  for (const colecao of ['cartas_apresentacao', 'cartas_apresentacao_numeracao'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
})

test('duas pessoas emitem ao mesmo tempo: números seguidos, e o pedido repetido não gasta outro', async () => {
  const primeira = await emitir(rh)({ ...pedido('a'), numeroInicial: 500 })
  expect(primeira.numero).toBe(500)
  const juntas = await Promise.all([emitir(rh)(pedido('b')), emitir(admin)(pedido('c'))])
  expect(juntas.map(({ numero }) => numero).sort()).toEqual([501, 502])
  expect(await emitir(rh)({ ...pedido('a'), numeroInicial: 500 })).toEqual(primeira)
  // A tela de quem repete já viu o contador, e não diz mais o número inicial.
  expect(await emitir(rh)(pedido('a'))).toEqual(primeira)
  const mudado = await emitir(rh)({ ...pedido('a'), form: { ...FORM, escala: '5x2' } }).catch(fraseDaEmissao)
  expect(mudado).toMatch(/^Esta carta já tinha sido emitida/)
  expect(await banco.buscar(`${RAIZ}/cartas_apresentacao`)).toHaveLength(3)
})

test('a carta é do cliente, da empresa e do cargo do dia dela, e não dos que vêm depois', async () => {
  const [posto, pessoa] = [`${RAIZ}/postos/p1`, `${RAIZ}/funcionarios/ana`]
  const passagem = { empresaId: 'e1', ate: '2026-11', ultimoDia: '2026-11-10', transferenciaId: 't' }
  const promocao = { aPartirDe: '2026-11-05', muda: { cargo: 'Líder' }, antes: { cargo: 'Porteira' }, em: '' }
  await banco.atualizar(posto, { clienteId: 'c2', valeDesde: '2026-11-11' })
  await banco.atualizar(pessoa, {
    empresaId: 'e2',
    cargo: 'Líder',
    empresasAnteriores: [passagem],
    vigenciasContratuais: [promocao],
  })
  await banco.gravar(`${RAIZ}/empresas/e2`, { ...EMPRESA, nome: 'Nova' })
  const da = async (mudanca: Partial<FormularioDaCarta>) => {
    const chave = JSON.stringify(mudanca).slice(0, 90)
    const { numero } = await emitir(rh)({ ...pedido(chave), form: { ...FORM, ...mudanca } })
    const carta = await banco.ler<CartaDeApresentacao>(`${RAIZ}/cartas_apresentacao/${numero}`)
    return [carta?.clienteId, carta?.empresa.nome, carta?.pessoa.funcao]
  }
  expect(await da({})).toEqual(['c1', 'Guarda', 'Porteira'])
  // Marcada antes da passagem, para começar depois dela.
  expect(await da({ inicio: '2026-11-11' })).toEqual(['c2', 'Nova', 'Líder'])
  // Escrita tarde, de quem já lá estava e continua; e de quem só lá esteve antes.
  expect(await da({ data: '2026-12-01' })).toEqual(['c2', 'Nova', 'Líder'])
  expect(await da({ data: '2026-12-01', fim: '2026-10-30' })).toEqual(['c1', 'Guarda', 'Porteira'])
  await banco.gravar(posto, { nome: 'Portaria', clienteId: 'c1' })
  await banco.gravar(pessoa, { ...ANA })
})

test('sem direito, com o contador estragado ou fora do alcance de quem pede, nada se grava', async () => {
  await expect(emitir(operacao)(pedido('d'))).rejects.toMatchObject({ code: 'permission-denied' })
  await banco.gravar(`${RAIZ}/cartas_apresentacao_numeracao/atual`, { ultimo: 7.5 })
  await expect(emitir(rh)(pedido('e'))).rejects.toThrow('está ilegível')
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { empresasPermitidas: ['outra'] } })
  await expect(emitir(rh)(pedido('f'))).rejects.toThrow('Escolha o colaborador.')
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: {} })
  expect(await banco.buscar(`${RAIZ}/cartas_apresentacao`)).toEqual([])
})

test('quem cuida de outra empresa não lê, não cancela nem manda a carta; a de quem foi apagado não se manda', async () => {
  const cartaId = String((await emitir(admin)(pedido('i'))).numero)
  const caminho = `${RAIZ}/cartas_apresentacao/${cartaId}`
  const lida = async () => (await lerDocumento(documentoPorCaminho(rh.banco, caminho), { de: 'servidor' })).data()
  expect(await lida()).toMatchObject({ situacao: 'emitida' })
  const mandar = noServidor<typeof import('./servidor/enviarCartaAoCliente.funcao')>('enviarCartaAoCliente', rh)
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: { empresasPermitidas: ['outra'] } })
  expect(await lida()).toBeUndefined()
  await expect(cancelar(rh)({ cartaId, motivo: 'Erro' })).rejects.toThrow('Carta não encontrada.')
  await expect(mandar({ cartaId, caminho: 'x' })).rejects.toThrow('Carta não encontrada.')
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { permissoes: {} })
  const { id: _, pessoa: _apagada, ...resto } = (await banco.ler<CartaDeApresentacao>(caminho))!
  await banco.gravar(caminho, resto)
  await expect(mandar({ cartaId, caminho: 'x' })).rejects.toThrow('foi apagada do sistema')
})

test('cancela-se uma vez, com motivo, e o número fica no livro', async () => {
  const { numero } = await emitir(rh)(pedido('g'))
  const cartaId = String(numero)
  await expect(cancelar(rh)({ cartaId, motivo: '  ' })).rejects.toThrow('Diga por que')
  await cancelar(rh)({ cartaId, motivo: 'Foi para outro posto' })
  await expect(cancelar(admin)({ cartaId, motivo: 'De novo' })).rejects.toThrow('já está cancelada')
  const guardada = await banco.ler<CartaDeApresentacao>(`${RAIZ}/cartas_apresentacao/${cartaId}`)
  expect(guardada).toMatchObject({ situacao: 'cancelada', motivoCancelamento: 'Foi para outro posto' })
  expect((await emitir(rh)(pedido('h'))).numero).toBe(numero + 1)
})

test('marca-se uma vez como enviada para assinar, e só com o documento da mesma pessoa', async () => {
  const cartaId = String((await emitir(rh)(pedido('j'))).numero)
  const marcar = noServidor<typeof import('./servidor/marcarCartaEnviadaParaAssinar.funcao')>(
    'marcarCartaEnviadaParaAssinar',
    rh,
  )
  for (const [id, funcionarioId] of [
    ['da-ana', 'ana'],
    ['do-rui', 'rui'],
  ])
    await banco.gravar(`${RAIZ}/assinaturas/${id}`, {
      origem: { tipo: 'papel', relatorio: 'carta-apresentacao', funcionarioId },
    })
  for (const envelopeId of ['inventado', 'do-rui'])
    await expect(marcar({ cartaId, envelopeId })).rejects.toThrow('não é desta carta')
  await marcar({ cartaId, envelopeId: 'da-ana' })
  await expect(marcar({ cartaId, envelopeId: 'da-ana' })).rejects.toThrow('já foi enviada')
  // Nem a que alguém recusou: cancela-se, e emite-se outra.
  await banco.atualizar(`${RAIZ}/assinaturas/da-ana`, { signatarios: [{ id: 's', resposta: 'recusou' }] })
  await expect(marcar({ cartaId, envelopeId: 'outra' })).rejects.toThrow('já foi enviada')
  expect(await banco.ler(`${RAIZ}/cartas_apresentacao/${cartaId}`)).toMatchObject({
    assinatura: { envelopeId: 'da-ana' },
  })
})
