import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { Readable } from 'node:stream'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { Saida } from '../saida/saida'
import { type ContaDeEnvio, Correio } from './correio'
import { abrirSmtpDeTeste } from './paraTestes'

const smtp = await abrirSmtpDeTeste()
afterAll(smtp.fechar)
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita', senhas: { ana: 'certa' } }))

const CARTA = { para: 'ana@cliente.example', assunto: 'Medição de março', texto: 'Segue a medição.' }
const correioCom = (variaveis: Record<string, string>) => new Correio(new Saida({ variaveis }), { variaveis }, () => {})
const correio = correioCom({ ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' })

const CONTA: ContaDeEnvio = {
  host: '127.0.0.1',
  porta: smtp.porta,
  usuario: 'ana',
  senha: 'certa',
  nome: 'Financeiro da Alfa',
  email: 'financeiro@alfa.example',
}

test('a carta chega com os acentos e os bytes do anexo, e quem foi recusado é dito', async () => {
  const anexo = { nome: 'relatório.pdf', tipo: 'application/pdf', bytes: Uint8Array.from({ length: 256 }, (_, i) => i) }
  const para = [CARTA.para, 'inexistente@cliente.example', 'ana..lima@cliente.example']
  expect(await correio.tentar({ ...CARTA, para, anexos: [anexo] })).toEqual({
    situacao: 'aceita',
    recusados: para.slice(1),
  })
  expect(smtp.cartas).toMatchObject([{ para: [CARTA.para], assunto: CARTA.assunto, anexos: [anexo] }])
  await expect(correio.enviar({ ...CARTA, para: para[1]! })).rejects.toThrow('recusou a mensagem')
})

test.each(['sistema@teste.example', 'Portal <sistema@teste.example>'])(
  'pela conta do servidor (%s) só muda o nome de quem manda, e o endereço não',
  async remetente => {
    const doServidor = correioCom({ ...smtp.variaveis, EMAIL_REMETENTE: remetente })
    await doServidor.tentar(CARTA, undefined, 'Gama & Filhos <fisco@gov.example>')
    await doServidor.enviar(CARTA)
    const de = 'sistema@teste.example'
    expect(smtp.cartas).toMatchObject([
      { de, nomeDeQuemManda: 'Gama & Filhos <fisco@gov.example>' },
      { de, nomeDeQuemManda: remetente.includes('<') ? 'Portal' : '' },
    ])
  },
)

test('pela conta do cliente a carta sai com o usuário e o endereço dela; com a senha errada, não sai', async () => {
  await correio.experimentar(CONTA)
  expect(await correio.tentar(CARTA, CONTA)).toMatchObject({ situacao: 'aceita' })
  expect(smtp.cartas).toMatchObject([{ usuario: 'ana', de: CONTA.email }])
  const errada = { ...CONTA, senha: 'velha' }
  expect(await correio.tentar(CARTA, errada)).toMatchObject({ situacao: 'recusada' })
  await expect(correio.experimentar(errada)).rejects.toThrow('535')
  expect(smtp.cartas).toHaveLength(1)
})

test('a carta da plataforma que não sai levanta um alerta, até sair outra; a da conta de um cliente, não', async () => {
  const vistos: unknown[] = []
  const variaveis = { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' }
  const vigiado = new Correio(new Saida({ variaveis }), { variaveis }, () => {}, {
    levantar: async (_origem, _ambiente, _erro, gravidade) => void vistos.push(gravidade),
    resolver: async () => void vistos.push('resolvido'),
  })
  smtp.modo = 'recusa'
  await vigiado.tentar(CARTA, CONTA)
  await vigiado.tentar(CARTA)
  smtp.modo = 'aceita'
  smtp.adiados = [CARTA.para]
  expect(await vigiado.tentar(CARTA)).toMatchObject({ situacao: 'adiada' })
  smtp.adiados = []
  await vigiado.tentar(CARTA)
  expect(vistos).toEqual(['atencao', 'atencao', 'resolvido'])
})

test('a conta não leva o servidor à própria rede', async () => {
  const fechado = correioCom(smtp.variaveis)
  await expect(fechado.experimentar(CONTA)).rejects.toThrow('Endereço não permitido')
  expect(await fechado.tentar(CARTA, { ...CONTA, host: 'localhost' })).toMatchObject({ situacao: 'sem-resposta' })
  expect(smtp.cartas).toEqual([])
})

test.each([
  ['uma linha sem fim', '2', 'maximum allowed size'],
  ['linhas sem nada', '\r\n', 'Tempo esgotado'],
])('uma conta num servidor que não para de mandar %s não prende este', async (_, pedaco, erro) => {
  const semFim = createServer(ligacao => {
    const fala = Readable.from(Array.from({ length: 1_000 }, () => pedaco.repeat(65_536)))
    fala.pipe(
      ligacao.on('error', () => fala.destroy()),
      { end: false },
    )
  })
  await once(semFim.listen(0, '127.0.0.1').unref(), 'listening')
  const { port: porta } = semFim.address() as AddressInfo
  expect(await correio.tentar(CARTA, { ...CONTA, porta })).toMatchObject({
    situacao: 'sem-resposta',
    erro: { message: expect.stringContaining(erro) },
  })
})
