/*
 * Takes a person on medical leave through a departure, its undoing and a second departure,
 * checking at each step which eSocial events wait for approval. Each case creates its own person
 * in a shared house, and small helpers read the stored events, approve drafts by code and confirm
 * the departure. After each request that produces events, the triggers are awaited, since the next
 * step reads what they leave behind. The two cases differ only in whether the leave has an end
 * date, which decides how the early return is undone.
 */
import { expect, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { EntradaDoAfastamento } from '@/esocial/afastamentos/entradaDoAfastamento'
import type { EventoEsocial } from '@/esocial/tipos'
import type { TipoDeDesligamento } from '@/folha/rescisao/tiposDeDesligamento'
import { abrirCasa, anaNaPortaria } from './paraTestes'

/* A experiência de cada uma acaba em 17/10, a meio de uma licença do INSS que o governo já conhece. */

const casa = await abrirCasa('2026-07-20', 'RH')
const { em, gravar, ler, servidor, banco } = casa
const { empresaId, ficha } = await anaNaPortaria(casa, '2026-07-20')
await gravar(`esocial_config/${empresaId}`, { ambiente: 'falso' })

type Evento = EventoEsocial<Partial<EntradaDoAfastamento>>

test.each([
  ['com volta marcada', '52998224725', '2026-11-30', 'S-2230 até 2026-11-30'],
  ['sem volta marcada', '11144477735', null, 'S-3000'],
])('quem sai afastada, %s, volta na véspera para o governo, e só depois sai', async (nome, cpf, fim, desfeita) => {
  const funcionarioId = cpf
  // The two cases write to the same collection, so events are narrowed to this person and to the
  // test environment before the requested situations are picked.
  const doGoverno = async (...quais: string[]) =>
    (await ler<Evento>('esocial_eventos'))
      .filter(um => um.ambiente === 'falso' && um.referencia?.funcionarioId === funcionarioId)
      .filter(({ situacao }) => quais.includes(situacao))
  // Renders each draft as its code, adding the end date when the event has one, as in 'S-2230 até
  // 2026-10-16'. Without an end date only the code is left.
  const porAprovar = async () =>
    (await doGoverno('rascunho')).map(({ codigo, entrada }) =>
      [codigo, entrada?.fim && `até ${entrada.fim.dtTermAfast}`].filter(Boolean).join(' '),
    )
  // Approves the drafts whose code was asked for and leaves the others waiting; a code with no
  // draft simply selects nothing.
  async function aprovar(...codigos: string[]) {
    const eventoIds = (await doGoverno('rascunho')).flatMap(({ id, codigo }) => (codigos.includes(codigo) ? id : []))
    await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/aprovar.acao')>({ acao: 'aprovar', eventoIds })
    await servidor.gatilhos.esperar()
  }
  async function desligar(motivo: TipoDeDesligamento) {
    const origem = await congelarAcerto(banco, funcionarioId, { motivo, vale: '0', desligamento: '2026-10-17' })
    await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
      ...{ acao: 'confirmarDesligamento', funcionarioId, origem },
    })
    await servidor.gatilhos.esperar()
  }

  em('2026-07-20')
  // 45 + 45 = 90 days counted from 20 July, the first day included, end on 17 October, the
  // departure date used below.
  const experiencia = { experienciaDias: 45, experienciaProrrogacaoDias: 45 }
  const ana = await banco.ler<object>(`${casa.raiz}/funcionarios/ana`)
  // The CPF serves as record id, registration and person id, so the second case starts with
  // nothing from the first.
  await gravar(`funcionarios/${cpf}`, { ...ana, ...ficha, ...experiencia, nome, cpf, matricula: cpf })
  await aprovar('S-2200')
  em('2026-10-16')
  await gravar(`escalas_zeradas/${cpf}`, { funcionarioId, motivo: 'inss-doenca', inicio: '2026-09-21', fim })
  await aprovar('S-2230')

  // De quem se demite, o governo aceita a saída assim.
  await desligar('pedido-demissao')
  expect(await porAprovar()).toEqual(['S-2299'])
  // The same person is dismissed again with another reason, without undoing first. The list must
  // hold a single S-2299, so the earlier draft is not left beside the new one, and a return on the
  // eve, 16 October, joins it.
  await desligar('termino-experiencia')
  expect((await porAprovar()).sort()).toEqual(['S-2230 até 2026-10-16', 'S-2299'])

  // Only the return is approved, so the undoing below has to correct something already sent, while
  // the S-2299 is still a draft and can just vanish.
  await aprovar('S-2230')
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/desfazerConfirmacaoDoDesligamento.acao')>({
    ...{ acao: 'desfazerConfirmacaoDoDesligamento', funcionarioId, motivo: 'fica mais uns meses' },
  })
  await servidor.gatilhos.esperar()
  // With an end date, the leave is sent again up to 30 November; without one, there is no date to
  // restore and the return itself is cancelled by an S-3000.
  expect(await porAprovar()).toEqual([desfeita])
  // Naming both codes serves both cases, since each has only one of them among its drafts.
  await aprovar('S-2230', 'S-3000')

  await desligar('termino-experiencia')
  // Approved on purpose before the return it depends on: the S-2299 must wait, pointing at the id
  // of the draft S-2230, and go through only once that one is approved.
  await aprovar('S-2299')
  const [volta] = await doGoverno('rascunho')
  expect(await doGoverno('aguardando_dependencia')).toMatchObject([{ codigo: 'S-2299', dependeDe: [volta!.id] }])
  await aprovar('S-2230')
  expect((await doGoverno('aceito')).map(({ codigo }) => codigo)).toContain('S-2299')
})
