import { colecaoPorCaminho, consulta, lerConsulta } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { guardadorNaMemoria, usarNuvem } from '@nuvem/cliente/nuvem'
import { novoId } from '@nuvem/comum/caminhos'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { hoje, horaDoInstante } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { alertasDoEvento } from '../agenda/alertas'
import { codigoDaCredencial, escreverSegredo, textoDoQr } from '../fornecedores/codigoDaCredencial'
import { numerosDoEvento } from '../noite/contasDaNoite'
import { instanteDaHora } from '../noite/horasDaNoite'
import { separarValoresDoEvento } from '../noite/valores'
import { ressalvaDoReconhecimento, semOReconhecimento } from '../semOReconhecimento'
import type { AutorizacaoDeTroca, Evento } from '../tipos'
import { idDaTroca, type PresencaDeEvento, type TentativaDePorta } from '../tiposDaNoite'
import { decidirNaPorta } from './decisaoDaPorta'
import { enviarTentativas } from './negadas'
import {
  type Identificado,
  type LugarDoRegistro,
  type LugarNaEquipe,
  registrarEntrada,
  registrarSaida,
  registrarTroca,
} from './registrar'
import { registrarAcessoDeFornecedor } from './registrarAcessoDeFornecedor'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
await banco.gravar(`${RAIZ}/dispositivos/t1`, { ativo: true })
await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, {
  role: 'Dispositivo',
  dispositivoTipo: 'eventos',
  dispositivoId: 't1',
  eventoLocalId: 'casa',
})
await pagina.recarregar()
usarNuvem(pagina.nuvem)

const agora = Date.now()
const emHoras = (horas: number) =>
  new Intl.DateTimeFormat('sv', { timeZone: 'America/Sao_Paulo', dateStyle: 'short', timeStyle: 'short' })
    .format(agora + horas * 3_600_000)
    .split(' ') as [string, string]
const [data, horaInicio] = emHoras(-2)

const escalado = (prestadorId: string, diariaCentavos = 0) => ({
  prestadorId,
  nome: prestadorId,
  funcao: 'Segurança',
  diariaCentavos,
  confirmacao: 'confirmado' as const,
})
const noite: Evento = {
  id: 'noite',
  nome: '',
  localId: 'casa',
  localNome: 'Arena',
  clienteId: 'cliente',
  data,
  horaChegada: '',
  horaInicio,
  horaFim: emHoras(5)[1],
  horaLiberaSaida: '',
  vagas: [{ funcao: 'Segurança', quantidade: 3, diariaCentavos: 15000, cobradoCentavos: 30000 }],
  escalados: [escalado('ana', 18000), escalado('beto'), escalado('caio')],
  status: 'Confirmado',
}
const pessoa = (id: string, campos: Partial<Prestador> = {}): Prestador => ({
  id,
  nome: id,
  cpf: '',
  funcoes: ['Segurança'],
  status: 'Ativo',
  diariaPadraoCentavos: 13000,
  ...campos,
})
const pessoas = ['ana', 'beto', 'caio', 'dani', 'edu'].map(id =>
  pessoa(id, { podeAutorizarSubstituicao: id === 'ana' }),
)

const lugar: LugarDoRegistro = { evento: noite, casa: null, dispositivoId: 't1', posicao: null, agora }
const pelo = (id: string): Identificado => ({
  prestador: pessoas.find(p => p.id === id)!,
  via: 'rosto',
  confianca: 0.7,
})
const presencaDe = (id: string) => banco.ler<PresencaDeEvento>(`${RAIZ}/eventos_presencas/noite__${id}`)
const autorizado = (por: string): AutorizacaoDeTroca => ({
  nome: por,
  rubricaDataUrl: '',
  em: new Date(agora).toISOString(),
  metodo: 'facial',
  autorizadorId: por,
  confiancaFacial: 0.3,
  autorizadorPapel: null,
})

beforeEach(async () => {
  vi.stubGlobal('localStorage', guardadorNaMemoria())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { evento, valores } = separarValoresDoEvento(noite)
  await banco.gravar(`${RAIZ}/eventos/noite`, evento)
  await banco.gravar(`${RAIZ}/eventos_valores/noite`, valores!)
  for (const p of pessoas) await banco.gravar(`${RAIZ}/prestadores/${p.id}`, p)
  for (const colecao of ['eventos_presencas', 'eventos_trocas'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  await gatilhos.esperar()
})
afterEach(() => void vi.unstubAllGlobals())

test('a entrada se grava uma vez, com a diária que o servidor guarda; a saída, outra', async () => {
  expect(await registrarEntrada(pelo('ana'), noite.escalados[0]!, lugar)).toMatchObject({ cartao: { pendente: false } })
  await registrarEntrada(pelo('beto'), noite.escalados[1]!, lugar)
  await gatilhos.esperar()
  expect(await presencaDe('ana')).toMatchObject({ diariaCentavos: 18000, diariaOrigem: 'vaga', pagamento: 'pendente' })
  expect(await presencaDe('beto')).toMatchObject({ diariaCentavos: 15000, confiancaFacial: 0.7 })

  const deOutroTablet = await registrarEntrada(pelo('ana'), noite.escalados[0]!, { ...lugar, agora: agora + 1 })
  const entrouAs = horaDoInstante(agora)
  expect(deOutroTablet).toEqual({ recusa: `ana já fez o check-in às ${entrouAs}, em outro aparelho.` })

  const presenca = (await presencaDe('ana'))!
  const umaHora = { ...lugar, agora: agora + 60_000 }
  expect(await registrarSaida(pelo('ana'), presenca, umaHora)).toMatchObject({ cartao: { saida: true } })
  expect(await registrarSaida(pelo('ana'), presenca, { ...lugar, agora: agora + 90_000 })).toHaveProperty('recusa')
  expect((await presencaDe('ana'))?.saidaEm).toBe(new Date(umaHora.agora).toISOString())
})

test('quem não é da equipe só entra por um lugar livre, autorizado por quem pode; a diária fica para a correção', async () => {
  const troca = (id: string, faltou: number, por: string, como: Partial<AutorizacaoDeTroca> = {}) => {
    const barra = { ...lugar, barraCnvVencida: true }
    return registrarTroca(pelo(id), { faltou: noite.escalados[faltou]! }, { ...autorizado(por), ...como }, barra)
  }
  expect(await registrarEntrada(pelo('dani'), { funcao: 'Segurança' }, lugar)).toHaveProperty('recusa')
  for (const por of ['dani', 'beto']) expect(await troca('dani', 2, por)).toHaveProperty('recusa')
  const semTraco = { metodo: 'rubrica' as const, autorizadorId: null, rubricaDataUrl: 'data:image/png;base64,' }
  expect(await troca('dani', 2, 'Rosa', semTraco)).toHaveProperty('recusa')

  expect(await troca('dani', 2, 'ana')).toMatchObject({ cartao: { tipo: 'CHECK-IN (substituição)' } })
  await gatilhos.esperar()
  expect(await presencaDe('dani')).toMatchObject({ diariaCentavos: 0, pagamento: 'pendente', funcao: 'Segurança' })
  const { escalados, campoHistorico } = (await banco.ler<Evento>(`${RAIZ}/eventos/noite`))!
  expect(escalados.find(e => e.prestadorId === 'caio')).toMatchObject({ substituidoPorNome: 'dani' })
  expect(escalados.at(-1)).toMatchObject({ prestadorId: 'dani', substituiuNome: 'caio', confirmacao: 'confirmado' })
  expect(campoHistorico).toMatchObject([{ acao: 'substituir', saiu: 'caio', entrou: 'dani', por: 'ana' }])

  expect(await troca('edu', 2, 'ana')).toMatchObject({ recusa: expect.stringContaining('A escala mudou') })
  expect(await presencaDe('edu')).toBeNull()
})

test('quem o servidor manda embora da porta ouve o porquê, e a central também o lê', async () => {
  const aoEntrar = (id: string) => registrarEntrada(pelo(id), { funcao: 'Segurança' }, lugar)
  const aoTrocar = (id: string) =>
    registrarTroca(pelo(id), { faltou: noite.escalados[2]! }, autorizado('ana'), { ...lugar, barraCnvVencida: true })
  const agoraMesmo = new Date(agora - 1).toISOString()
  const casos: [typeof aoEntrar, Partial<Evento>, Partial<Prestador>, string][] = [
    [aoEntrar, {}, {}, 'dani não está na equipe deste evento. Fale com o coordenador.'],
    [aoEntrar, { encerradoEm: agoraMesmo }, {}, 'Este evento já foi encerrado. Fale com o coordenador.'],
    [aoTrocar, { canceladoEm: agoraMesmo }, {}, 'Este evento foi cancelado. Fale com o coordenador.'],
    [
      aoTrocar,
      { escalaFechadaEm: agoraMesmo },
      {},
      'A escala deste evento foi fechada pela coordenação. Fale com o coordenador.',
    ],
    [aoTrocar, {}, { status: 'Bloqueado' }, 'dani está com o cadastro BLOQUEADO — fale com a coordenação.'],
  ]
  for (const [pedir, doEvento, daFicha, recusa] of casos) {
    await banco.gravar(`${RAIZ}/eventos/noite`, { ...separarValoresDoEvento(noite).evento, ...doEvento })
    await banco.gravar(`${RAIZ}/prestadores/dani`, pessoa('dani', daFicha))
    expect(await pedir('dani')).toEqual({ recusa })
  }
  const { itens } = JSON.parse(localStorage.getItem('tarvo.tentativasDaPorta')!)
  expect(Object.values(itens)).toMatchObject([{ motivo: 'servidor_recusou', detalhe: casos.at(-1)![3], contagem: 5 }])
})

test('quem a central tira depois de uma troca deixa o lugar livre para outro', async () => {
  const barra = { ...lugar, barraCnvVencida: true }
  await registrarTroca(pelo('dani'), { faltou: noite.escalados[2]! }, autorizado('ana'), barra)
  await gatilhos.esperar()
  const { escalados, campoHistorico } = (await banco.ler<Evento>(`${RAIZ}/eventos/noite`))!
  await banco.atualizar(`${RAIZ}/eventos/noite`, {
    escalados: escalados.filter(e => e.prestadorId !== 'dani'),
    campoHistorico: campoHistorico!,
  })
  const entrou = await registrarTroca(pelo('edu'), { vagaAberta: 'Segurança' }, autorizado('ana'), barra)
  expect(entrou).toMatchObject({ cartao: { tipo: 'CHECK-IN (vaga aberta)' } })
})

test('com a CNV vencida, a troca fica sem presença', async () => {
  const vigia = { ...pelo('dani'), prestador: pessoa('dani', { cnvValidade: '2020-01-01' }) }
  const faltou = { ...noite.escalados[2]!, funcao: 'Vigilante' }
  await banco.atualizar(`${RAIZ}/eventos/noite`, { escalados: [noite.escalados[0]!, faltou] })
  const barra = { ...lugar, barraCnvVencida: true }
  expect(await registrarTroca(vigia, { faltou }, autorizado('ana'), barra)).toMatchObject({
    recusa: expect.stringContaining('CNV VENCIDA'),
  })
  await gatilhos.esperar()
  expect((await banco.ler<Evento>(`${RAIZ}/eventos/noite`))!.escalados.at(-1)).toMatchObject({ prestadorId: 'dani' })
  expect(await presencaDe('dani')).toBeNull()
})

test('vale a hora em que a pessoa entrou, e não a em que o tablet a contou', async () => {
  const encerradoEm = new Date(agora - 2 * 60_000).toISOString()
  await banco.atualizar(`${RAIZ}/eventos/noite`, { status: 'Encerrado', encerradoEm })
  expect(await registrarEntrada(pelo('ana'), noite.escalados[0]!, lugar)).toHaveProperty('recusa')
  const antes = { ...lugar, agora: agora - 5 * 60_000 }
  expect(await registrarEntrada(pelo('ana'), noite.escalados[0]!, antes)).toHaveProperty('cartao')
  await gatilhos.esperar()
  const semEla = ['O check-in de ana só chegou depois de o evento ser encerrado.']
  const presenca = await presencaDe('ana')
  expect(presenca).toMatchObject({ diariaCentavos: 18000, paraConferir: semEla })
  const daNoite = (evento: Evento) =>
    alertasDoEvento(evento, numerosDoEvento(evento, [presenca!]), { hoje: data, agora, pessoas: new Map() })
  expect(daNoite(await guardada()).map(({ texto }) => texto)).toContainEqual(
    expect.stringMatching('1 registro chegou depois do fechamento e pede conferência antes de pagar: ana.'),
  )
})

const tarde: LugarDoRegistro = { ...lugar, agora: agora - 60 * 60_000 }
const trocar = (id: string, onde: LugarDoRegistro, escolha: LugarNaEquipe = { faltou: noite.escalados[2]! }) =>
  registrarTroca(pelo(id), escolha, autorizado('ana'), { ...onde, barraCnvVencida: true })
const guardada = () => banco.ler<Evento>(`${RAIZ}/eventos/noite`) as Promise<Evento>

test('a substituição feita sem rede entra, com o que o cadastro de hoje lhe diria; com rede, continua recusada', async () => {
  await banco.atualizar(`${RAIZ}/prestadores/dani`, { status: 'Bloqueado' })
  await banco.atualizar(`${RAIZ}/prestadores/ana`, { podeAutorizarSubstituicao: false })
  expect(await trocar('dani', lugar)).toHaveProperty('recusa')
  expect(await trocar('dani', tarde)).toHaveProperty('cartao')
  await gatilhos.esperar()
  const presenca = await presencaDe('dani')
  expect(presenca).toMatchObject({
    entradaEm: new Date(tarde.agora).toISOString(),
    diariaCentavos: 0,
    foraDaEscala: false,
    paraConferir: ['ana não autoriza substituições hoje.', 'O cadastro de dani está bloqueado hoje.'],
  })
  const evento = await guardada()
  expect(evento.escalados).toMatchObject([{}, {}, { substituidoPorNome: 'dani' }, { substituiuNome: 'caio' }])
  const pede = (p: PresencaDeEvento) =>
    alertasDoEvento(evento, numerosDoEvento(evento, [p]), { hoje: data, agora, pessoas: new Map() }).some(a =>
      a.texto.endsWith('1 registro chegou depois e pede conferência antes de pagar: dani.'),
    )
  expect([pede(presenca!), pede({ ...presenca!, diariaCorrigidaEm: 'x' })]).toEqual([true, false])
})

test('dois tablets sem rede dão o mesmo lugar a duas pessoas: as duas ficam, e a equipe só muda uma vez', async () => {
  await trocar('dani', { ...tarde, agora: tarde.agora + 1 })
  await gatilhos.esperar()
  expect(await trocar('edu', tarde)).toHaveProperty('cartao')
  await gatilhos.esperar()
  const antes = await guardada()
  expect(antes.escalados.map(e => e.prestadorId)).toEqual(['ana', 'beto', 'caio', 'dani'])
  const doEdu = { foraDaEscala: true, diariaCentavos: 0, paraConferir: ['dani já estava no lugar de caio.'] }
  expect(await presencaDe('edu')).toMatchObject(doEdu)
  expect(await trocar('edu', tarde)).toHaveProperty('recusa')

  // O lugar que não houve também não se ocupa para quem ainda venha.
  await banco.atualizar(`${RAIZ}/eventos/noite`, { escalados: antes.escalados.filter(e => e.prestadorId !== 'dani') })
  await banco.apagar(`${RAIZ}/eventos_presencas/noite__dani`)
  expect(await trocar('dani', lugar, { vagaAberta: 'Segurança' })).toHaveProperty('cartao')
})

test('a ficha que se juntou a outra entretanto: quem entrou é a que ficou, e é a ela que se paga', async () => {
  const juntar = async (id: string) => {
    await banco.gravar(`${RAIZ}/prestadores/${id}-2`, pessoa(`${id}-2`, { cpf: '11144477735' }))
    await banco.atualizar(`${RAIZ}/prestadores/${id}`, { status: 'Inativo', juntadaEm: `${id}-2` })
  }
  await juntar('dani')
  await juntar('beto')
  await banco.atualizar(`${RAIZ}/eventos/noite`, { escalados: [escalado('beto-2'), noite.escalados[2]!] })
  expect(await trocar('dani', tarde)).toHaveProperty('cartao')
  expect(await registrarEntrada(pelo('beto'), noite.escalados[1]!, lugar)).toHaveProperty('recusa')
  expect(await registrarEntrada(pelo('beto'), noite.escalados[1]!, tarde)).toHaveProperty('cartao')
  await gatilhos.esperar()
  expect([await presencaDe('dani'), await presencaDe('beto')]).toMatchObject([
    { prestadorId: 'dani-2', cpf: '11144477735', diariaCentavos: 0 },
    { prestadorId: 'beto-2', cpf: '11144477735', diariaCentavos: 15000 },
  ])
  expect((await guardada()).escalados.map(e => e.prestadorId)).toEqual(['beto-2', 'caio', 'dani-2'])

  // Já entrou com a ficha que ficou: não se paga duas vezes.
  await banco.apagar(`${RAIZ}/eventos_presencas/noite__beto`)
  const comAQueFicou = { eventoId: 'noite', prestadorId: 'beto-2', funcao: 'Segurança' }
  await banco.gravar(`${RAIZ}/eventos_presencas/noite__beto-2`, comAQueFicou)
  expect(await registrarEntrada(pelo('beto'), noite.escalados[1]!, tarde)).toHaveProperty('recusa')
})

test('a substituição que chega depois não muda o que a central já combinou, nem cala que os dois vieram', async () => {
  const { evento, valores } = separarValoresDoEvento({
    ...noite,
    escalados: [noite.escalados[2]!, escalado('dani', 25000)],
  })
  await banco.gravar(`${RAIZ}/eventos/noite`, evento)
  await banco.gravar(`${RAIZ}/eventos_valores/noite`, valores!)
  await trocar('dani', { ...tarde, agora: tarde.agora + 60_000 })
  await gatilhos.esperar()
  const { escalados } = (await banco.ler<{ escalados: object[] }>(`${RAIZ}/eventos_valores/noite`))!
  expect(escalados).toContainEqual({ prestadorId: 'dani', diariaCentavos: 25000 })

  await registrarEntrada(pelo('caio'), noite.escalados[2]!, tarde)
  await gatilhos.esperar()
  const osDois = ['dani entrou no lugar de caio, que já tinha feito o check-in.']
  expect(await presencaDe('caio')).toMatchObject({ diariaCentavos: 15000, paraConferir: osDois })
})

test('um tablet que inventa a hora da troca não esconde quem entrou por ela, nem lhe paga', async () => {
  await banco.atualizar(`${RAIZ}/prestadores/dani`, { status: 'Bloqueado' })
  const em = new Date(tarde.agora).toISOString()
  const quem = { eventoId: 'noite', localId: 'casa', prestadorId: 'dani', prestadorNome: 'dani' }
  const gravar = (mais: object) => {
    const troca = { ...quem, data, em, funcao: 'Segurança', substituidoId: 'caio', substituidoNome: 'caio', ...mais }
    const id = idDaTroca(troca)
    return gravarEmLote([
      { name: 'eventos_trocas', id, data: { autorizacao: autorizado('ana'), ...troca }, criar: true, semLog: true },
    ])
  }
  for (const forjado of [
    { semLugar: true },
    { paraConferir: [] },
    { substituidoId: 'dani' },
    { prestadorId: 'ninguem' },
    { autorizacao: autorizado('dani') },
    { autorizacao: { ...autorizado('ana'), nome: '' } },
    { localId: 'outra' },
  ])
    await expect(gravar(forjado), JSON.stringify(forjado)).rejects.toThrow()
  await gravar({})
  await gatilhos.esperar()
  expect(await registrarEntrada(pelo('dani'), { funcao: 'Segurança' }, lugar)).toHaveProperty('cartao')
  await gatilhos.esperar()
  const conferida = { diariaCentavos: 0, paraConferir: ['O cadastro de dani está bloqueado hoje.'] }
  expect(await presencaDe('dani')).toMatchObject(conferida)
})

test('a hora antiga não abre a porta a quem nunca foi da equipe, a outro dia, nem depois de fechada', async () => {
  const entrar = (id: string, onde = tarde) => registrarEntrada(pelo(id), { funcao: 'Segurança' }, onde)
  const mudar = (campos: Partial<Evento>) => banco.atualizar(`${RAIZ}/eventos/noite`, { ...campos })
  expect(await entrar('edu')).toHaveProperty('recusa')
  expect(await entrar('beto', { ...lugar, agora: agora - 3 * 86_400_000 })).toHaveProperty('recusa')
  const haMeses = agora - 40 * 86_400_000
  await mudar({ data: emHoras(-40 * 24)[0] })
  expect(await entrar('beto', { ...lugar, agora: haMeses })).toHaveProperty('recusa')
  await mudar({ data, escalaFechadaEm: new Date(tarde.agora - 1).toISOString() })
  expect(await trocar('edu', tarde)).toHaveProperty('recusa')

  const tirou = { acao: 'remover', prestadorId: 'caio', por: 'Rosa', em: new Date(tarde.agora - 60_000).toISOString() }
  await mudar({ escalados: noite.escalados.slice(0, 2), campoHistorico: [tirou as never] })
  expect(await entrar('caio', lugar)).toHaveProperty('recusa')
  expect(await entrar('caio')).toHaveProperty('cartao')
  await gatilhos.esperar()
  const doCaio = { foraDaEscala: true, diariaCentavos: 0, paraConferir: ['caio já não estava na equipe.'] }
  expect(await presencaDe('caio')).toMatchObject(doCaio)

  // Adiada no mesmo dia, depois de alguém já ter entrado.
  await mudar({ data: emHoras(-1)[0], horaInicio: '23:59', horaFim: '' })
  expect(await entrar('beto')).toHaveProperty('cartao')
})

test('um tablet só grava na casa dele, e nada de dinheiro; do ponto e dos fornecedores, nem lê', async () => {
  for (const colecao of ['pontos', 'escalas', 'terceiros_pessoas'])
    await expect(
      lerConsulta(consulta(colecaoPorCaminho(pagina.nuvem.banco, `${RAIZ}/${colecao}`))),
    ).rejects.toMatchObject({ code: 'permission-denied' })
  const base = { eventoId: 'noite', localId: 'casa', prestadorId: 'ana', entradaEm: new Date(agora).toISOString() }
  const gravar = (data: object, name = 'eventos_presencas', id = 'noite__ana') =>
    gravarEmLote([{ name, id, data, substituir: true, semLog: true }])
  await expect(gravar({ ...base, diariaCentavos: 99999 })).rejects.toThrow()
  await expect(gravar({ ...base, localId: 'outra' })).rejects.toThrow()
  await expect(gravar(base, undefined, 'noite__beto')).rejects.toThrow()
  const foto = { localId: 'casa', eventoId: 'noite', foto: 'data:image/jpeg;base64,AAAA' }
  await expect(gravar(foto, 'eventos_fotos', 't2__x')).rejects.toThrow()
  await gravar(foto, 'eventos_fotos', 't1__x')
  await expect(gravar({ ...foto, foto: '' }, 'eventos_fotos', 't1__x')).rejects.toThrow()

  await gravar({ ...base, clienteId: 'outro', prestadorNome: 'Outra pessoa', cpf: '1', funcao: 'Chefe' })
  await gatilhos.esperar()
  expect(await presencaDe('ana')).toMatchObject({
    clienteId: 'cliente',
    prestadorNome: 'ana',
    cpf: '',
    funcao: 'Segurança',
  })
})

test('de quem digitou o CPF com a câmera apagada ninguém lê, nem assina, que foi fotografado', async () => {
  const comFoto = { foto: 'data:image/jpeg;base64,AAAA', conferencia: { veredito: 'confere' } } as Identificado['prova']
  const semFoto = { foto: null, conferencia: { veredito: 'sem_rosto' } } as Identificado['prova']
  const peloCpf = (prova: Identificado['prova']) => ({ ...pelo('ana'), via: 'cpf' as const, prova })
  await registrarEntrada(peloCpf(comFoto), noite.escalados[0]!, tarde)
  const entrou = (await presencaDe('ana'))!
  await registrarSaida(peloCpf(semFoto), entrou, lugar)
  expect([entrou, (await presencaDe('ana'))!].map(uma => ressalvaDoReconhecimento([semOReconhecimento(uma)]))).toEqual([
    ', exceto para 1 pessoa(s), que digitaram o CPF e foram fotografadas',
    ', exceto para 1 pessoa(s), que digitaram o CPF, sem foto',
  ])
})

test('o tablet que a central desliga sem rede ainda entrega o que lá se fez antes, e nada do que se fez depois', async () => {
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Operacional}`
  onTestFinished(async () => {
    await banco.atualizar(`${RAIZ}/dispositivos/t1`, { ativo: true })
    await banco.atualizar(perfil, { dispositivoId: 't1', desligadoDe: null, substituidoEmMs: null })
  })
  await registrarEntrada(pelo('ana'), noite.escalados[0]!, tarde)
  const prova = { foto: 'data:image/jpeg;base64,AAAA', conferencia: { veredito: 'confere' } } as Identificado['prova']
  pagina.semRede()
  const semRede = [
    registrarSaida(pelo('ana'), (await presencaDe('ana'))!, lugar),
    registrarEntrada({ ...pelo('beto'), via: 'cpf', prova }, noite.escalados[1]!, lugar),
    trocar('dani', tarde),
  ]
  await expect.poll(() => pagina.nuvem.quantasEsperam).toBe(3)
  await banco.atualizar(`${RAIZ}/dispositivos/t1`, { ativo: false })
  await gatilhos.esperar()
  pagina.voltarRede()
  for (const desfecho of await Promise.all(semRede)) expect(desfecho).toHaveProperty('cartao')
  await expect.poll(() => pagina.nuvem.quantasEsperam).toBe(0)
  await gatilhos.esperar()
  expect(await presencaDe('ana')).toMatchObject({ saidaEm: new Date(agora).toISOString() })
  expect(await presencaDe('beto')).toMatchObject({ diariaCentavos: 15000, pagamento: 'pendente' })
  expect(await presencaDe('dani')).not.toBeNull()

  const maisUma = (mais: object) =>
    gravarEmLote([
      {
        name: 'eventos_fotos',
        id: `t1__${novoId()}`,
        data: { eventoId: 'noite', localId: 'casa', em: new Date(agora).toISOString(), foto: '', ...mais },
        criar: true,
        semLog: true,
      },
    ])
  await expect(maisUma({ prestadorId: 'caio' })).rejects.toThrow()
  for (let vez = 0; vez < 3; vez++) await maisUma({ prestadorId: 'beto' })
  await expect(maisUma({ prestadorId: 'beto' })).rejects.toThrow()

  const entrar = (quando: number) => registrarEntrada(pelo('caio'), noite.escalados[2]!, { ...lugar, agora: quando })
  expect(await entrar(Date.now())).toHaveProperty('recusa')
  // O que se fez antes do último sinal já tinha chegado: a hora e a espera são inventadas.
  const sinal = { usuarioUid: servidor.uids.Operacional, ultimoAcesso: new Date(agora).toISOString() }
  await banco.gravar(`${RAIZ}/aparelhos/tablet`, sinal)
  expect(await entrar(tarde.agora)).toHaveProperty('recusa')
  await banco.apagar(`${RAIZ}/aparelhos/tablet`)
  // Com o relógio atrasado, diz uma hora de antes; mas não esperou nele desde então.
  await banco.atualizar(perfil, { substituidoEmMs: agora - 10 * 60_000 })
  expect(await entrar(tarde.agora)).toHaveProperty('recusa')
})

test('a negada de quem se identificou chega ao histórico dela', async () => {
  const { negarPessoa, prepararEnvio } = await import('./negadas')
  const decisao = decidirNaPorta({
    acao: 'saida',
    pessoa: pessoas[0]!,
    evento: noite,
    presencas: [],
    cerca: null,
    posicao: null,
    agora,
    barraCnvVencida: true,
  })
  if (decisao.decisao !== 'negar') throw new Error('devia negar')
  const { id: eventoId, data: eventoData, localId } = noite
  const dela = { prestadorId: 'ana', prestadorNome: 'Ana', acao: 'saida' as const, via: 'rosto' as const }
  negarPessoa({ eventoId, eventoData, localId }, { ...dela, motivo: decisao.motivo })
  prepararEnvio('t1')
  await enviarTentativas()
  const [tentativa] = await banco.buscar<TentativaDePorta>(`${RAIZ}/eventos_tentativas`, {
    filtros: [['prestadorId', '==', 'ana']],
  })
  expect(tentativa).toMatchObject({ motivo: 'checkout_sem_checkin', contagem: 1, localId: 'casa' })
})

test('o tablet recebe as credenciais da casa sem o segredo, e a cancelada já não deixa entrar', async () => {
  const fornecedor = (id: string, cpf: string) => banco.gravar(`${RAIZ}/terceiros_pessoas/${id}`, { nome: id, cpf })
  await fornecedor('tecnico', '529.982.247-25')
  await banco.atualizar(`${RAIZ}/prestadores/dani`, { cpf: '52998224725' })
  await banco.gravar(`${RAIZ}/terceiros_rostos/tecnico`, { descriptor: descritorDeExemplo('tecnico') })
  const credencial = {
    eventoId: 'noite',
    localId: 'casa',
    eventoData: data,
    pessoaId: 'tecnico',
    pessoaNome: 'Téo Luz',
    funcao: 'Técnico',
    empresaNome: 'Som',
    zonas: ['Palco'],
    placa: '',
    status: 'autorizada',
  }
  await banco.gravar(`${RAIZ}/terceiros_credenciais/c1`, credencial)
  await banco.gravar(`${RAIZ}/terceiros_credenciais/c2`, { ...credencial, localId: 'outra' })
  await banco.gravar(`${RAIZ}/terceiros_credenciais/c3`, { ...credencial, status: 'cancelada' })
  await banco.gravar(`${RAIZ}/terceiros_segredos/c1`, { segredo: escreverSegredo(new Uint8Array(20)), token: 't' })
  const opcoes = { nuvem: pagina.nuvem }
  const pacote = await noServidor<typeof import('./servidor/terceirosTotem.funcao')>('terceirosTotem', opcoes)({})
  expect(pacote).toMatchObject({ localId: 'casa', dispositivoId: 't1' })
  expect(pacote.credenciais).toMatchObject([{ credencialId: 'c1', prestadorIdMesmaPessoa: 'dani', grupo: 'tecnico' }])
  expect(JSON.stringify(pacote)).not.toContain('segredo')

  const [doTecnico] = pacote.credenciais
  const totem = { dispositivoId: 't1', nome: 'Portão' }
  const passar = (quando: number) =>
    registrarAcessoDeFornecedor(doTecnico!, 'entrada', { totem, acessos: [], agora: quando })
  expect(await passar(agora)).toMatchObject({ cartao: { tipo: 'ENTRADA LIBERADA', zonas: ['Palco'] } })
  const comQr = noServidor<typeof import('../fornecedores/servidor/registrarAcessoDeTerceiro.funcao')>(
    'registrarAcessoDeTerceiro',
    opcoes,
  )
  const codigo = (await codigoDaCredencial(escreverSegredo(new Uint8Array(20)), Date.now()))!
  const saiu = await comQr({ eventoId: 'noite', tipo: 'saida', como: { qr: textoDoQr('c1', codigo) } })
  expect(saiu).toMatchObject({ tipo: 'saida', dispositivoId: 't1' })
  const semQr = { credencialId: 'c1', motivo: 'sem bateria' }
  await expect(comQr({ eventoId: 'noite', tipo: 'entrada', como: semQr })).rejects.toThrow('portaria')

  const canceladaEm = new Date(agora + 1_000).toISOString()
  await banco.atualizar(`${RAIZ}/terceiros_credenciais/c1`, { status: 'cancelada', canceladaEm })
  expect(await passar(agora + 2_000)).toEqual({ recusa: 'A credencial não vale mais — chame o coordenador.' })
  // Passou antes de a cancelarem, com o tablet sem rede.
  expect(await passar(agora)).toHaveProperty('cartao')
})

test('o fornecedor da noite que começa de madrugada já entra na véspera, quando a porta o recebe', async () => {
  const amanha = somarDias(hoje(), 1)
  const noites = { cedo: '00:30', tarde: '20:00' }
  for (const [id, horaChegada] of Object.entries(noites)) {
    await banco.gravar(`${RAIZ}/eventos/${id}`, { ...noite, data: amanha, horaChegada })
    const credencial = { eventoId: id, localId: 'casa', eventoData: amanha, pessoaId: id, status: 'autorizada' }
    await banco.gravar(`${RAIZ}/terceiros_credenciais/${id}`, credencial)
  }
  vi.useFakeTimers({ toFake: ['Date'], now: instanteDaHora(hoje(), '23:30')! })
  onTestFinished(() => void vi.useRealTimers())
  const totem = noServidor<typeof import('./servidor/terceirosTotem.funcao')>('terceirosTotem', { nuvem: pagina.nuvem })
  expect((await totem({})).credenciais.map(c => c.credencialId)).toEqual(['cedo'])
})

test('sem o tablet, a entrada é de quem abre o check-in: uma rota ou uma aba do celular não bastam', async () => {
  const comSo = (tela: string) =>
    banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, {
      role: 'Operacional',
      permissoes: { modulos: [tela] },
    })
  await comSo('eventos-campo-rota')
  expect(await registrarEntrada(pelo('ana'), noite.escalados[0]!, lugar)).toHaveProperty('recusa')
  await comSo('eventos-checkin')
  expect(await registrarEntrada(pelo('ana'), noite.escalados[0]!, lugar)).toHaveProperty('cartao')
})
