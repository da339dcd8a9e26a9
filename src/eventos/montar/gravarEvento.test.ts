import { apagarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { juntarValoresDoEvento } from '../noite/valores'
import type { Evento, LocalDeEvento, ValoresDoEvento } from '../tipos'
import { formularioDoEvento } from './formularioDoEvento'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const admin = await abrirPagina(servidor, 'Admin')
const operacao = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([admin.fechar(), operacao.fechar()]))

const AMANHA = somarDias(hoje(), 1)
const vaga = { funcao: 'Vigilante', quantidade: 2, diariaCentavos: 15000, cobradoCentavos: 25000 }
const gravar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('./servidor/gravarEvento.funcao')>('gravarEvento', { nuvem })
const mudar = ({ nuvem }: PaginaDeTeste) =>
  noServidor<typeof import('../escalar/servidor/mudarEquipe.funcao')>('mudarEquipe', { nuvem })
const guardado = async (id: string) =>
  juntarValoresDoEvento(
    (await banco.ler<Evento>(`${RAIZ}/eventos/${id}`))!,
    await banco.ler<ValoresDoEvento>(`${RAIZ}/eventos_valores/${id}`),
  )
const novo = (mais: Partial<Evento> = {}) => ({
  ...formularioDoEvento(null, AMANHA),
  localId: 'clube',
  horaInicio: '22:00',
  horaFim: '04:00',
  vagas: [vaga],
  ...mais,
})
let chave = 0
const pedido = (form: ReturnType<typeof novo>, mais = {}) => ({
  chave: `c${chave++}`,
  datas: [],
  form,
  motivo: '',
  ...mais,
})

beforeAll(async () => {
  await banco.gravar(`${RAIZ}/eventos_locais/clube`, { nome: 'Clube', clienteId: 'c1', status: 'Ativo' })
  for (const id of ['ana', 'beto', 'caio'])
    await banco.gravar(`${RAIZ}/prestadores/${id}`, { nome: id, status: 'Ativo', diariaPadraoCentavos: 9000 })
})

test('nasce uma noite em cada data, com o reservado confirmado e o dinheiro à parte; repetido, não nasce outra', async () => {
  const reservada = { ...vaga, reservadaPara: [{ prestadorId: 'ana', nome: 'ana' }] }
  const criacao = pedido(novo({ vagas: [reservada] }), { datas: [somarDias(AMANHA, 1), AMANHA] })
  const { ids } = await gravar(admin)(criacao)
  expect(ids).toHaveLength(2)
  expect((await gravar(admin)(criacao)).ids).toEqual(ids)
  const cru = await banco.ler<Evento>(`${RAIZ}/eventos/${ids[0]}`)
  expect(JSON.stringify(cru)).not.toContain('Centavos')
  expect(await guardado(ids[0]!)).toMatchObject({
    localNome: 'Clube',
    clienteId: 'c1',
    status: 'Planejado',
    conviteToken: expect.stringMatching(/^[a-zA-Z\d]{24}$/),
    escalados: [{ prestadorId: 'ana', confirmacao: 'confirmado', diariaCentavos: 15000, reservado: true }],
    campoHistorico: [{ acao: 'incluir', entrou: 'ana' }],
  })
  await expect(gravar(operacao)(pedido(novo()))).rejects.toMatchObject({ code: 'permission-denied' })
})

test('de duzentas noites, nenhuma tem um convite que o telefone corte ao fazer o link', async () => {
  const dias = Array.from({ length: 50 }, (_, i) => somarDias(AMANHA, i))
  const criadas = await Promise.all([1, 2, 3, 4].map(() => gravar(admin)(pedido(novo(), { datas: dias }))))
  const noites = await Promise.all(criadas.flatMap(({ ids }) => ids).map(guardado))
  const codigos = noites.map(({ conviteToken = '' }) => conviteToken)
  expect(codigos).toHaveLength(200)
  expect(codigos.filter(codigo => !/^[a-zA-Z\d]{24}$/.test(codigo))).toEqual([])
})

test('quem respondeu pelo link, se ofereceu ou recusou enquanto se editava fica como está', async () => {
  const convidado = (prestadorId: string) => ({
    prestadorId,
    nome: prestadorId,
    funcao: 'Vigilante',
    diariaCentavos: 15000,
  })
  const reservada = { ...vaga, reservadaPara: [{ prestadorId: 'ana', nome: 'ana' }] }
  const { ids } = await gravar(admin)(pedido(novo({ vagas: [reservada], escalados: [convidado('beto')] })))
  const [eventoId] = ids as [string]
  const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)

  const durante = await guardado(eventoId)
  const escalados = [
    { ...durante.escalados.find(e => e.prestadorId === 'ana')!, confirmacao: 'recusado', motivoRecusa: 'viagem' },
    { ...durante.escalados.find(e => e.prestadorId === 'beto')!, confirmacao: 'confirmado', viaLink: true },
    { ...convidado('caio'), confirmacao: 'confirmado', viaLink: true },
  ]
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { escalados })

  const { mantidas } = await gravar(admin)(pedido({ ...aoAbrir, observacoes: 'levar rádio' }, { eventoId, aoAbrir }))
  expect(mantidas).toBe(1)
  const ficou = await guardado(eventoId)
  expect(ficou.observacoes).toBe('levar rádio')
  expect(Object.fromEntries(ficou.escalados.map(e => [e.prestadorId, e.confirmacao]))).toEqual({
    ana: 'recusado',
    beto: 'confirmado',
    caio: 'confirmado',
  })
  expect(ficou.escalados.find(e => e.prestadorId === 'caio')!.diariaCentavos).toBe(15000)
})

test('quem não vê dinheiro muda a noite sem tocar nele', async () => {
  const { ids } = await gravar(admin)(pedido(novo()))
  const [eventoId] = ids as [string]
  const semDinheiro = juntarValoresDoEvento((await banco.ler<Evento>(`${RAIZ}/eventos/${eventoId}`))!, null)
  const aoAbrir = formularioDoEvento(semDinheiro, AMANHA)
  const ana = { prestadorId: 'ana', nome: 'ana', funcao: 'Vigilante', diariaCentavos: 99900 }
  const form = { ...aoAbrir, horaFim: '05:00', vagas: [{ ...vaga, diariaCentavos: 1 }], escalados: [ana] }
  await gravar(operacao)(pedido(form, { eventoId, aoAbrir }))
  const ficou = await guardado(eventoId)
  expect(ficou).toMatchObject({ horaFim: '05:00', vagas: [vaga], escalados: [{ diariaCentavos: 15000 }] })
})

test('noite começada pede o motivo; assinada pela casa, não muda de preço', async () => {
  const antiga = novo({
    data: somarDias(hoje(), -2),
    escalados: [{ prestadorId: 'ana', nome: 'ana', funcao: 'Vigilante' }],
  })
  const semMotivo = await gravar(admin)(pedido(antiga))
  expect(semMotivo).toMatchObject({
    ids: [],
    foraDaHora: { impedimento: 'sem-justificativa', quemEntra: [{ nome: 'ana' }] },
  })
  const { ids } = await gravar(admin)(pedido(antiga, { motivo: 'A casa pediu mais gente na porta' }))
  const [eventoId] = ids as [string]
  expect((await guardado(eventoId)).escalados[0]!.incluidoForaDaHora).toMatchObject({ momento: 'depois' })

  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { assinaturaLocal: { nome: 'Gerente' } })
  const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)
  const maisCara = { ...aoAbrir, vagas: [{ ...vaga, cobradoCentavos: 30000 }] }
  await expect(gravar(admin)(pedido(maisCara, { eventoId, aoAbrir }))).rejects.toThrow('ASSINADO')
})

test('a equipe muda pelo que está guardado, e cada gesto fica na história', async () => {
  const { ids } = await gravar(admin)(
    pedido(
      novo({
        vagas: [
          { ...vaga, quantidade: 1 },
          { ...vaga, funcao: 'Limpeza', diariaCentavos: 8000 },
        ],
      }),
    ),
  )
  const [eventoId] = ids as [string]
  const fila = ['ana', 'beto'].map(p => ({ prestadorId: p, nome: p, funcao: 'Vigilante', em: 'x' }))
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { disponiveis: fila })
  await mudar(operacao)({ eventoId, mudanca: { acao: 'aceitarDisponivel', prestadorId: 'ana' } })
  await expect(
    mudar(operacao)({ eventoId, mudanca: { acao: 'aceitarDisponivel', prestadorId: 'beto' } }),
  ).rejects.toThrow('preenchidas')
  await expect(
    mudar(operacao)({ eventoId, mudanca: { acao: 'trocarFuncao', prestadorId: 'ana', funcao: 'Limpeza' } }),
  ).rejects.toThrow('diária')
  await mudar(admin)({ eventoId, mudanca: { acao: 'trocarFuncao', prestadorId: 'ana', funcao: 'Limpeza' } })
  await mudar(operacao)({ eventoId, mudanca: { acao: 'descartarDisponivel', prestadorId: 'beto' } })
  const ficou = await guardado(eventoId)
  expect(ficou).toMatchObject({
    escalados: [{ prestadorId: 'ana', funcao: 'Limpeza', diariaCentavos: 8000, confirmacao: 'confirmado' }],
    disponiveis: [{ prestadorId: 'beto', descartado: true }],
  })
  expect(ficou.campoHistorico!.map(e => e.acao)).toEqual(['aceitarDisponivel', 'trocarFuncao', 'descartarDisponivel'])
})

test('o que se fez a quem tinha reserva não se desfaz ao salvar uma nota', async () => {
  const reservada = { ...vaga, reservadaPara: ['ana', 'beto'].map(p => ({ prestadorId: p, nome: p })) }
  const limpeza = { ...vaga, funcao: 'Limpeza', diariaCentavos: 8000 }
  const { ids } = await gravar(admin)(pedido(novo({ vagas: [reservada, limpeza] })))
  const [eventoId] = ids as [string]
  const salvar = async (quem: PaginaDeTeste, mudanca: (form: ReturnType<typeof novo>) => object) => {
    const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)
    await gravar(quem)(pedido({ ...aoAbrir, ...mudanca(aoAbrir) }, { eventoId, aoAbrir }))
    return Object.fromEntries((await guardado(eventoId)).escalados.map(e => [e.prestadorId, e.funcao]))
  }
  await mudar(admin)({ eventoId, mudanca: { acao: 'trocarFuncao', prestadorId: 'beto', funcao: 'Limpeza' } })
  await mudar(operacao)({ eventoId, mudanca: { acao: 'responder', prestadorId: 'ana', resposta: 'recusado' } })
  const semAna = await salvar(operacao, f => ({ escalados: f.escalados.filter(e => e.prestadorId !== 'ana') }))
  expect(semAna).toEqual({ beto: 'Limpeza' })
  expect(await salvar(admin, () => ({ observacoes: 'levar rádio' }))).toEqual({ beto: 'Limpeza' })
})

test('a quem já entrou, a função muda onde muda o que se paga; e quem sai da equipe continua a receber', async () => {
  const limpeza = { ...vaga, funcao: 'Limpeza', diariaCentavos: 8000 }
  const ana = { prestadorId: 'ana', nome: 'ana', funcao: 'Vigilante', diariaCentavos: 15000 }
  const deOntem = { data: somarDias(hoje(), -1), vagas: [vaga, limpeza], escalados: [ana] }
  const { ids } = await gravar(admin)(pedido(novo(deOntem), { motivo: 'A casa pediu e o tablet travou' }))
  const [eventoId] = ids as [string]
  await banco.gravar(`${RAIZ}/eventos_presencas/${eventoId}__ana`, { eventoId, ...ana, data: deOntem.data })
  await expect(
    mudar(admin)({ eventoId, mudanca: { acao: 'trocarFuncao', prestadorId: 'ana', funcao: 'Limpeza' } }),
  ).rejects.toThrow('Corrigir a função')
  await expect(
    mudar(admin)({ eventoId, mudanca: { acao: 'responder', prestadorId: 'ana', resposta: 'recusado' } }),
  ).rejects.toThrow('já fez o check-in')
  const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)
  const salvar = (escalados: object[]) =>
    gravar(admin)(pedido({ ...aoAbrir, escalados } as ReturnType<typeof novo>, { eventoId, aoAbrir }))
  await expect(salvar([{ ...ana, funcao: 'Limpeza' }])).rejects.toThrow('Corrigir a função')
  expect((await salvar([])).avisos).toEqual([expect.stringContaining('continuam no pagamento e na conta da casa: ana')])
  // De volta à equipe, só na função em que trabalhou.
  const voltar = (funcao: string) =>
    gravar(admin)(
      pedido({ ...aoAbrir, escalados: [{ ...ana, funcao }] } as ReturnType<typeof novo>, {
        eventoId,
        motivo: 'Saiu da equipe por engano',
      }),
    )
  await expect(voltar('Limpeza')).rejects.toThrow('presença como Vigilante')
  await voltar('Vigilante')
})

test('das noites que nascem juntas, em cada uma se entra com a marca dela', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${somarDias(AMANHA, -1)}T12:00:00-03:00`) })
  onTestFinished(() => void vi.useRealTimers())
  const ana = { prestadorId: 'ana', nome: 'ana', funcao: 'Vigilante' }
  const horas = { horaChegada: '00:00', horaInicio: '00:00', horaFim: '23:59' }
  const deOntem = novo({ ...horas, data: somarDias(hoje(), -1), escalados: [ana] })
  const datas = [hoje(), AMANHA]
  const { ids } = await gravar(admin)(pedido(deOntem, { datas, motivo: 'A casa pediu e o tablet travou' }))
  const noites = await Promise.all(ids.map(guardado))
  expect(noites.map(n => n.escalados[0]!.incluidoForaDaHora?.momento)).toEqual(['depois', 'durante', undefined])
  expect(noites.map(n => !!n.campoHistorico![0]!.foraDaHora)).toEqual([true, true, false])
})

test('quem muda de função pela mão de quem não vê dinheiro ganha a diária da vaga nova', async () => {
  const limpeza = { ...vaga, funcao: 'Limpeza', diariaCentavos: 8000 }
  const ana = { prestadorId: 'ana', nome: 'ana', funcao: 'Vigilante', diariaCentavos: 15000 }
  const { ids } = await gravar(admin)(pedido(novo({ vagas: [vaga, limpeza], escalados: [ana] })))
  const [eventoId] = ids as [string]
  const semDinheiro = juntarValoresDoEvento((await banco.ler<Evento>(`${RAIZ}/eventos/${eventoId}`))!, null)
  const aoAbrir = formularioDoEvento(semDinheiro, AMANHA)
  const escalados = [{ ...ana, funcao: 'Limpeza', diariaCentavos: 0 }]
  await gravar(operacao)(pedido({ ...aoAbrir, escalados }, { eventoId, aoAbrir }))
  expect((await guardado(eventoId)).escalados).toMatchObject([{ funcao: 'Limpeza', diariaCentavos: 8000 }])
})

test('a presença acompanha a noite que muda de dia; a assinada ainda aceita uma nota, e nada do que se assinou', async () => {
  const reservada = { ...vaga, rotulo: 'Porta', reservadaPara: [{ prestadorId: 'ana', nome: 'ana' }] }
  const depois = somarDias(AMANHA, 1)
  const { ids } = await gravar(admin)(pedido(novo({ vagas: [reservada], data: depois })))
  const [eventoId] = ids as [string]
  const presenca = `${RAIZ}/eventos_presencas/${eventoId}__ana`
  await banco.gravar(presenca, {
    eventoId,
    prestadorId: 'ana',
    funcao: 'Vigilante',
    data: depois,
    localId: 'clube',
    localNome: 'Clube',
  })
  const salvar = async (mudanca: object) => {
    const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)
    return gravar(admin)(pedido({ ...aoAbrir, ...mudanca }, { eventoId, aoAbrir }))
  }
  // O tablet da porta acha as credenciais dos fornecedores pela casa e pelo dia.
  await banco.gravar(`${RAIZ}/terceiros_credenciais/som`, { eventoId, eventoData: depois, localId: 'clube' })
  await salvar({ data: AMANHA })
  expect(await banco.ler(presenca)).toMatchObject({ data: AMANHA, localNome: 'Clube' })
  expect(await banco.ler(`${RAIZ}/terceiros_credenciais/som`)).toMatchObject({ eventoData: AMANHA, localNome: 'Clube' })
  await salvar({ nome: 'Baile da Lua' })
  expect(await banco.ler(`${RAIZ}/terceiros_credenciais/som`)).toMatchObject({ eventoNome: 'Baile da Lua' })
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { assinaturaLocal: { nome: 'Gerente' } })
  await banco.atualizar(`${RAIZ}/eventos_locais/clube`, { clienteId: 'c2' })
  await salvar({ observacoes: 'guardar a chave' })
  expect(await guardado(eventoId)).toMatchObject({ observacoes: 'guardar a chave', clienteId: 'c1' })
  await banco.atualizar(`${RAIZ}/eventos_locais/clube`, { clienteId: 'c1' })
  for (const mudanca of [{ data: depois }, { horaFim: '05:00' }, { nome: 'Outra festa' }])
    await expect(salvar(mudanca)).rejects.toThrow('ASSINADO')
})

const escalado = (prestadorId: string, mais = {}) => ({ prestadorId, nome: prestadorId, funcao: 'Vigilante', ...mais })
const editar = async (eventoId: string, quem: PaginaDeTeste, mudanca: object) => {
  const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)
  return gravar(quem)(pedido({ ...aoAbrir, ...mudanca }, { eventoId, aoAbrir }))
}

test('numa cópia ou por um modelo não entra quem a porta mandaria embora; a ficha juntada entra pela que ficou', async () => {
  await banco.gravar(`${RAIZ}/prestadores/bia`, { nome: 'bia', status: 'Bloqueado' })
  await banco.gravar(`${RAIZ}/prestadores/ana2`, { nome: 'ana2', status: 'Inativo', juntadaEm: 'ana' })
  const reservadaPara = ['bia', 'ana2'].map(p => ({ prestadorId: p, nome: p }))
  const equipe = ['ana', 'bia', 'excluido'].map(p => escalado(p))
  const { ids, avisos } = await gravar(admin)(
    pedido(novo({ vagas: [{ ...vaga, reservadaPara }], escalados: equipe }), { datas: [somarDias(AMANHA, 7)] }),
  )
  expect(ids).toHaveLength(2)
  expect(avisos).toEqual(['Ficou de fora, com o cadastro bloqueado, inativo ou excluído: bia, excluido.'])
  const ficou = await guardado(ids[0]!)
  expect(ficou.escalados.map(e => [e.prestadorId, e.confirmacao])).toEqual([['ana', 'confirmado']])
  expect(ficou.vagas[0]!.reservadaPara).toEqual([{ prestadorId: 'ana', nome: 'ana' }])
  // Quem foi bloqueado depois de escalado continua até alguém o tirar; da fila, já não se aceita.
  await banco.mesclar(`${RAIZ}/eventos/${ids[0]}`, { escalados: [escalado('bia')], disponiveis: [escalado('bia')] })
  await editar(ids[0]!, admin, { observacoes: 'levar rádio' })
  expect((await guardado(ids[0]!)).escalados.map(e => e.prestadorId)).toContain('bia')
  await expect(
    mudar(operacao)({ eventoId: ids[0]!, mudanca: { acao: 'aceitarDisponivel', prestadorId: 'bia' } }),
  ).rejects.toThrow('BLOQUEADO')
})

test('a noite que muda de dia pergunta de novo a quem disse que ia', async () => {
  const reservada = { ...vaga, quantidade: 4, reservadaPara: [{ prestadorId: 'ana', nome: 'ana' }] }
  const { ids } = await gravar(admin)(pedido(novo({ vagas: [reservada] })))
  const [eventoId] = ids as [string]
  const { escalados } = await guardado(eventoId)
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, {
    escalados: [
      ...escalados,
      escalado('beto', { confirmacao: 'confirmado', convidadoEm: 'x', respondidoEm: 'x' }),
      escalado('caio', { confirmacao: 'recusado', respondidoEm: 'x' }),
    ],
    disponiveis: [escalado('dora')],
  })
  const { avisos } = await editar(eventoId, admin, { data: somarDias(AMANHA, 7) })
  expect(avisos).toEqual(['O evento mudou de dia: 1 pessoa(s) têm de ser convidadas de novo.'])
  expect(await guardado(eventoId)).toMatchObject({
    escalados: [
      { prestadorId: 'ana', confirmacao: 'confirmado' },
      { prestadorId: 'beto', confirmacao: 'pendente', convidadoEm: null, respondidoEm: null },
      { prestadorId: 'caio', confirmacao: 'recusado' },
    ],
    disponiveis: [],
  })
})

test.each<[string, Partial<Evento>, object, string[], string]>([
  [
    'a festa de ontem, adiada',
    { data: somarDias(AMANHA, -2) },
    { data: somarDias(AMANHA, 7) },
    ['O evento mudou de dia: 2 pessoa(s) têm de ser convidadas de novo.'],
    'pendente',
  ],
  [
    'a de amanhã, noutra casa',
    {},
    { localId: 'arena' },
    ['O evento mudou de local: 2 pessoa(s) têm de ser convidadas de novo.'],
    'pendente',
  ],
  [
    'a que só muda de hora',
    {},
    { horaInicio: '16:00' },
    ['O horário mudou. Avise a equipe: 2 já tinham confirmado.'],
    'confirmado',
  ],
  [
    'a de ontem, com o dia corrigido',
    { data: somarDias(AMANHA, -2) },
    { data: somarDias(AMANHA, -3) },
    [],
    'confirmado',
  ],
])('%s: quem tinha confirmado', async (_, era, mudanca, avisos, fica) => {
  await banco.gravar(`${RAIZ}/eventos_locais/arena`, { nome: 'Arena', clienteId: 'c2', status: 'Ativo' })
  const { ids } = await gravar(admin)(pedido(novo()))
  const [eventoId] = ids as [string]
  const escalados = ['ana', 'beto'].map(p => escalado(p, { confirmacao: 'confirmado' }))
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { ...era, escalados, disponiveis: [escalado('dora')] })
  expect((await editar(eventoId, admin, mudanca)).avisos).toEqual(avisos)
  const ficou = await guardado(eventoId)
  expect(ficou.escalados.map(({ confirmacao }) => confirmacao)).toEqual([fica, fica])
  expect(ficou.disponiveis).toHaveLength(fica === 'pendente' ? 0 : 1)
})

test('com alguém já na porta, a noite não passa a um dia depois; noutra casa, só se pergunta aos que faltam', async () => {
  const { ids } = await gravar(admin)(pedido(novo()))
  const [eventoId] = ids as [string]
  const confirmacao = 'confirmado' as const
  // Ana já entrou, no lugar da Dora.
  const trocada = escalado('dora', { confirmacao, substituidoPorNome: 'ana' })
  const escalados = [...['ana', 'beto'].map(p => escalado(p, { confirmacao })), trocada]
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { escalados })
  await banco.gravar(`${RAIZ}/eventos_presencas/${eventoId}__ana`, { eventoId, prestadorId: 'ana', data: AMANHA })
  await expect(editar(eventoId, admin, { data: somarDias(AMANHA, 1) })).rejects.toThrow(
    '1 pessoa(s) já fizeram o check-in nesta noite: encerre-a ou cancele-a, e use "Duplicar" para o dia novo.',
  )
  await editar(eventoId, admin, { localId: 'arena' })
  const { escalados: ficaram } = await guardado(eventoId)
  expect(ficaram.map(e => e.confirmacao)).toEqual(['confirmado', 'pendente', 'confirmado'])
  expect(ficaram[2]).toMatchObject({ substituidoPorNome: 'ana' })
})

test('a noite encerrada sem ninguém, por causa da chuva, não passa a outro dia sem se reativar', async () => {
  const { ids } = await gravar(admin)(pedido(novo()))
  const [eventoId] = ids as [string]
  const ontem = { data: somarDias(AMANHA, -2), status: 'Encerrado', encerradoEm: new Date().toISOString() }
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, ontem)
  await expect(editar(eventoId, admin, { data: somarDias(AMANHA, 7) })).rejects.toThrow('reative-o antes de o mudar')
  await editar(eventoId, admin, { data: somarDias(AMANHA, -3) })
})

test('uma nota não pede o preço a quem não o vê, nem dá ao contratante de hoje a noite que já houve', async () => {
  const { ids } = await gravar(admin)(pedido(novo()))
  const [eventoId] = ids as [string]
  const valores = (await banco.ler<ValoresDoEvento>(`${RAIZ}/eventos_valores/${eventoId}`))!
  const semPreco = valores.vagas.map(v => ({ ...v, cobradoCentavos: 0 }))
  await banco.atualizar(`${RAIZ}/eventos_valores/${eventoId}`, { vagas: semPreco })
  await editar(eventoId, operacao, { observacoes: 'levar rádio' })
  await expect(editar(eventoId, admin, { observacoes: 'levar lanterna' })).rejects.toThrow('COBRA')
  await banco.atualizar(`${RAIZ}/eventos_locais/clube`, { clienteId: 'c2' })
  expect((await editar(eventoId, operacao, { observacoes: 'levar apito' })).avisos).toEqual([
    'O contratante mudou, e os preços são os do anterior: peça a quem os vê que confira.',
  ])
  expect((await guardado(eventoId)).clienteId).toBe('c2')
  await banco.atualizar(`${RAIZ}/eventos/${eventoId}`, { data: somarDias(AMANHA, -22), clienteId: 'c1' })
  await editar(eventoId, operacao, { observacoes: 'a casa pediu o relatório' })
  expect(await guardado(eventoId)).toMatchObject({ clienteId: 'c1', observacoes: 'a casa pediu o relatório' })
  await banco.atualizar(`${RAIZ}/eventos_locais/clube`, { clienteId: 'c1' })
})

test('a casa que muda de nome muda no tablet da porta, nas rotas e nas noites por fechar, e não nas fechadas', async () => {
  const daRota = { localId: 'bar', localNome: 'Bar', horaPrevista: '23:00' }
  await banco.gravar(`${RAIZ}/dispositivos/portao`, { tipo: 'eventos', eventoLocalId: 'bar', eventoLocalNome: 'Bar' })
  await banco.gravar(`${RAIZ}/eventos_rotas/orla`, { paradas: [daRota, { localId: 'clube', localNome: 'Clube' }] })
  await banco.gravar(`${RAIZ}/eventos_locais/bar`, { nome: 'Bar', clienteId: 'c1', status: 'Ativo' })
  const { ids } = await gravar(admin)(pedido(novo({ localId: 'bar' }), { datas: [somarDias(AMANHA, 1)] }))
  const [fechada, aberta] = ids as [string, string]
  for (const eventoId of ids)
    await banco.gravar(`${RAIZ}/eventos_presencas/${eventoId}__ana`, {
      eventoId,
      prestadorId: 'ana',
      funcao: 'Vigilante',
      localNome: 'Bar',
    })
  await banco.atualizar(`${RAIZ}/eventos/${fechada}`, { encerradoEm: 'x' })
  await banco.atualizar(`${RAIZ}/eventos_locais/bar`, { nome: 'Bar do Zé' })
  await servidor.gatilhos.esperar()
  const ditos = async (id: string) => {
    const onde = [`eventos/${id}`, `eventos_presencas/${id}__ana`]
    return (await Promise.all(onde.map(caminho => banco.ler<Evento>(`${RAIZ}/${caminho}`)))).map(r => r?.localNome)
  }
  expect([await ditos(fechada), await ditos(aberta)]).toEqual([
    ['Bar', 'Bar'],
    ['Bar do Zé', 'Bar do Zé'],
  ])
  expect(await banco.ler(`${RAIZ}/eventos_rotas/orla`)).toMatchObject({
    paradas: [{ ...daRota, localNome: 'Bar do Zé' }, { localNome: 'Clube' }],
  })
  expect(await banco.ler(`${RAIZ}/dispositivos/portao`)).toMatchObject({ eventoLocalNome: 'Bar do Zé' })
})

test('o contratante que muda de nome, ou se exclui, muda nas casas dele', async () => {
  const ditoNaCasa = async () => (await banco.ler<LocalDeEvento>(`${RAIZ}/eventos_locais/loft`))!.clienteNome
  await banco.gravar(`${RAIZ}/eventos_clientes/lua`, { nome: 'Lua' })
  await banco.gravar(`${RAIZ}/eventos_locais/loft`, { nome: 'Loft', clienteId: 'lua', clienteNome: 'Lua' })
  await banco.atualizar(`${RAIZ}/eventos_clientes/lua`, { nome: 'Lua Nova' })
  await servidor.gatilhos.esperar()
  expect(await ditoNaCasa()).toBe('Lua Nova')
  await banco.apagar(`${RAIZ}/eventos_clientes/lua`)
  await servidor.gatilhos.esperar()
  expect(await ditoNaCasa()).toBeNull()
})

test('o cadastro feito na porta serve a qualquer função, e ganha a que a pessoa faz', async () => {
  const extra = { nome: 'eva', status: 'Ativo', provisorio: true, funcoes: ['Vigilante'] }
  await banco.gravar(`${RAIZ}/prestadores/eva`, extra)
  const limpeza = { ...vaga, funcao: 'Limpeza' }
  await gravar(admin)(pedido(novo({ vagas: [limpeza], escalados: [escalado('eva', { funcao: 'Limpeza' })] })))
  expect(await banco.ler(`${RAIZ}/prestadores/eva`)).toMatchObject({ funcoes: ['Limpeza'] })
})

test('o histórico de quem se oferece é o de sempre, e não o da semana à vista', async () => {
  const antiga = { nome: '', localId: 'clube', localNome: 'Clube', status: 'Encerrado', vagas: [], materiais: [] }
  for (const [id, data] of [
    ['velha1', '2024-03-01'],
    ['velha2', '2024-03-02'],
  ] as const)
    await banco.gravar(`${RAIZ}/eventos/${id}`, { ...antiga, data, escalados: [{ prestadorId: 'dora', nome: 'dora' }] })
  await banco.gravar(`${RAIZ}/eventos_presencas/velha1__dora`, { eventoId: 'velha1', prestadorId: 'dora' })
  const historico = noServidor<typeof import('../escalar/servidor/historicoDosDisponiveis.funcao')>(
    'historicoDosDisponiveis',
    { nuvem: operacao.nuvem },
  )
  expect(await historico({ prestadorIds: ['dora', 'nova'] })).toEqual({
    dora: { taxa: 50, trabalhos: 1, faltas: 1 },
    nova: { taxa: null, trabalhos: 0, faltas: 0 },
  })
})

test('na última vaga só cabe um, e depois de a noite começar quem se ofereceu só entra com motivo', async () => {
  const { ids } = await gravar(admin)(pedido(novo({ vagas: [{ ...vaga, quantidade: 1 }] })))
  const [eventoId] = ids as [string]
  const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)
  const com = (p: string) => ({ ...aoAbrir, escalados: [{ prestadorId: p, nome: p, funcao: 'Vigilante' }] })
  await gravar(admin)(pedido(com('ana'), { eventoId, aoAbrir }))
  await expect(gravar(operacao)(pedido(com('beto'), { eventoId, aoAbrir }))).rejects.toThrow('preenchidas')
  const responder = (prestadorId: string, resposta: 'confirmado' | 'recusado') =>
    mudar(operacao)({ eventoId, mudanca: { acao: 'responder', prestadorId, resposta } })
  await responder('ana', 'recusado')
  await gravar(operacao)(pedido(com('beto'), { eventoId, aoAbrir }))
  // Ana mudou de ideia, mas o lugar dela já é do Beto.
  await expect(responder('ana', 'confirmado')).rejects.toThrow('preenchidas')
  await responder('beto', 'recusado')
  await responder('ana', 'confirmado')

  const disponiveis = [{ prestadorId: 'caio', nome: 'caio', funcao: 'Vigilante', em: 'x' }]
  await banco.mesclar(`${RAIZ}/eventos/${eventoId}`, { data: somarDias(hoje(), -2), escalados: [], disponiveis })
  const aceitar = { acao: 'aceitarDisponivel' as const, prestadorId: 'caio' }
  await expect(mudar(operacao)({ eventoId, mudanca: aceitar })).rejects.toThrow('já acabou')
  await mudar(operacao)({ eventoId, mudanca: { ...aceitar, motivo: 'A casa pediu mais gente' } })
  expect((await guardado(eventoId)).escalados).toMatchObject([{ incluidoForaDaHora: { momento: 'depois' } }])
})

test('diminuída a vaga depois de aceitarem: quem disse que vai guarda o que combinou, e diz-se quem sobra', async () => {
  const sim = (p: string) => ({ prestadorId: p, nome: p, funcao: 'Vigilante', confirmacao: 'confirmado' as const })
  const { ids } = await gravar(admin)(pedido(novo({ escalados: [sim('ana'), sim('beto')] })))
  const [eventoId] = ids as [string]
  const aoAbrir = formularioDoEvento(await guardado(eventoId), AMANHA)
  const menor = { ...aoAbrir, vagas: [{ ...aoAbrir.vagas[0]!, quantidade: 1, diariaCentavos: 12000 }] }
  const { avisos } = await gravar(admin)(pedido(menor, { eventoId, aoAbrir }))
  expect(avisos).toEqual([expect.stringContaining('Vigilante (2 para 1 vaga)')])
  const { escalados } = await guardado(eventoId)
  expect(escalados.map(e => e.diariaCentavos)).toEqual([15000, 15000])
})

test('a casa e o contratante de que uma noite fala não se apagam, e quem tenta lê porquê; os outros, sim', async () => {
  await banco.gravar(`${RAIZ}/eventos_locais/galpao`, { nome: 'Galpão', clienteId: 'dono', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/eventos_clientes/dono`, { nome: 'Dono', status: 'Ativo' })
  const { ids } = await gravar(admin)(pedido(novo({ localId: 'galpao' }), { datas: [somarDias(AMANHA, 1)] }))
  const apagar = (caminho: string) => apagarDocumento(documentoPorCaminho(admin.nuvem.banco, RAIZ, caminho))
  await expect(apagar('eventos_locais/galpao')).rejects.toThrow(
    '2 noites falam desta casa: desative-a em vez de a apagar.',
  )
  await expect(apagar('eventos_clientes/dono')).rejects.toThrow('2 noites falam deste contratante: desative-o')
  for (const id of ids) await banco.apagar(`${RAIZ}/eventos/${id}`)
  await apagar('eventos_locais/galpao')
  expect(await banco.ler(`${RAIZ}/eventos_locais/galpao`)).toBeNull()
})
