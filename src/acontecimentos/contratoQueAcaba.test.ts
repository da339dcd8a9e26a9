/*
 * Ends contracts through two routes, the closing record and the contract form, and checks that
 * billing, postos, absences and the displayed situation agree afterwards. Each route has its own
 * client, contract, posto and employee, all under the same id, so one name reads the whole set
 * back. The helper salvar replays the form's steps, while comoFicou gathers the results to
 * compare. The first test leaves its contracts changed, and the later ones copy the ficha contract
 * and override its status and end date, so they need it to exist.
 */
import { expect, test } from 'vitest'
import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { Posto } from '@/escalas/tipos'
import {
  atoDaSituacao,
  type EncerramentoDeContrato,
  SEM_ULTIMO_DIA,
  situacaoDoContrato,
  ultimoDiaSeConfirmar,
} from '@/faturamento/contratos/contratoSituacao'
import {
  abrirContrato,
  camposDoContrato,
  errosDoContrato,
} from '@/faturamento/contratos/formulario/formularioDoContrato'
import { atualizarContrato } from '@/faturamento/contratos/formulario/salvarContrato'
import { postosQueFecham } from '@/faturamento/contratos/postosQueFecham'
import { registroDoEncerramento } from '@/faturamento/contratos/registroDoEncerramento'
import { calcularAFaturar } from '@/faturamento/emitir/aFaturar'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { abrirCasa } from './paraTestes'

/* O último dia de serviço foi a 15 de outubro, e só no dia 20 alguém o diz: na ficha do contrato, ou no formulário dele. */

const casa = await abrirCasa('2026-10-01', 'Financeiro')
const { em, gravar, ler, servidor, baterPonto, banco, raiz } = casa
const FIM = '2026-10-15'
const VIAS = ['ficha', 'formulario']

await gravar('config/faturamento', { auditoria: { ligada: false } })
await gravar('empresas/e', { nome: 'Atalaia', cnpj: '11222333000181' })
const PESSOA = { cargo: 'Vigilante', status: 'Ativo', vinculo: 'CLT - Prazo Indeterminado', salarioCentavos: 3000_00 }
const JORNADA = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
/**
 * diasEntre gives 14 between the 1st and the 15th, and the + 1 brings in the last day, for 15
 * dates.
 */
const trabalhados = Array.from({ length: diasEntre('2026-10-01', FIM)! + 1 }, (_, i) => somarDias('2026-10-01', i))
for (const via of VIAS) {
  await gravar(`clientes/${via}`, { nome: via })
  // R$ 31.000,00 over the 31 days of October makes R$ 1.000,00 a day, so 15 days of service come
  // to exactly R$ 15.000,00.
  const termos = {
    descricao: 'Portaria',
    valorMensalCentavos: 31_000_00,
    vigenciaInicio: '2026-01-01',
    diaVencimento: 10,
  }
  const contrato = { numero: via, clienteId: via, empresaId: 'e', status: 'Ativo', ...termos }
  await gravar(`contratos/${via}`, contrato)
  await gravar(`postos/${via}`, { nome: via, clienteId: via, contratoId: via, status: 'Ativo' })
  const ficha = { nome: via, empresaId: 'e', admissao: '2025-01-02', pontoDesde: '2026-10-01', ...PESSOA }
  await gravar(`funcionarios/${via}`, ficha)
  await gravar(`escalas/${via}`, { funcionarioId: via, postoId: via, status: 'Ativo', ...JORNADA })
  await baterPonto(
    via,
    trabalhados.filter(dia => ![0, 6].includes(new Date(dia).getUTCDay())),
    'E08:00 S12:00 E13:00 S17:00',
  )
}

/**
 * Reads the database on each call, because a contract held from before a save would carry the old
 * status into the next step.
 */
const contratoDe = async (id: string) => (await ler<Contrato>('contratos')).find(um => um.id === id)!
const encerramentosDe = async (id: string) =>
  (await ler<EncerramentoDeContrato>('contratos_encerramentos')).filter(({ contratoId }) => contratoId === id)
const registro = (contrato: Contrato, ato: Parameters<typeof registroDoEncerramento>[1]) =>
  registroDoEncerramento(contrato, ato, { uid: servidor.uids.Financeiro, nome: 'Marta' }, contrato)

/**
 * Builds the closing record with the postos that shut on the 16th, the day after FIM. The last day
 * comes from what was written or, when nothing is passed, from the notice already stored for the
 * contract.
 */
async function comOsPostos(contrato: Contrato, escrito?: Dia) {
  const oQueHa = { contratos: await ler<Contrato>('contratos'), encerramentos: [], postos: await ler<Posto>('postos') }
  const { postos } = postosQueFecham(contrato, somarDias(FIM, 1), oQueHa)
  const dataEfeito = ultimoDiaSeConfirmar(await encerramentosDe(contrato.id), escrito)
  return registro(contrato, { tipo: 'concluido', dataEfeito, postosQueFecham: postos.map(({ id }) => id) })
}

/** Como "Salvar" no formulário, com a situação e o fim que lá se escreveram. */
async function salvar(id: string, mudanca: Pick<Contrato, 'status' | 'vigenciaFim'>) {
  const aberto = await contratoDe(id)
  const encerramentos = await encerramentosDe(id)
  // The change is laid over the form as it opens for the stored contract, so a test states just
  // the fields a person would edit.
  const form = { ...abrirContrato(aberto), ...mudanca } as ReturnType<typeof abrirContrato>
  // The first validation error stops the save before anything is written, and its text is what the
  // rejects checks read.
  const [erro] = Object.values(errosDoContrato(form, aberto, encerramentos))
  if (erro) throw new Error(String(erro))
  // The act follows from the old status, the new one and the closings on record. Null means there
  // is nothing to register, and the contract is then saved with an empty list of closings.
  const tipo = atoDaSituacao(aberto.status, form.status, encerramentos)
  const fim = tipo === 'concluido' ? await comOsPostos(aberto, form.vigenciaFim) : tipo && registro(aberto, { tipo })
  await atualizarContrato(aberto, camposDoContrato(form, aberto, 'Marta', agoraEmISO()), fim ? [fim] : [])
  // Waiting here lets the effects of the save reach the other records before a test reads them.
  await servidor.gatilhos.esperar()
  return tipo
}

async function outubroAFaturar() {
  // Invoices are passed as an empty list, so this gives what October is worth by the contract and
  // its closing alone, even after the routine has created the invoices.
  const { itens } = calcularAFaturar({
    ...{ contratos: await ler<Contrato>('contratos'), faturas: [], medicoes: [], postos: [] },
    ...{ clientes: await ler<Cliente>('clientes'), empresas: await ler<Empresa>('empresas') },
    encerramentos: await ler<EncerramentoDeContrato>('contratos_encerramentos'),
    ...{ hoje: '2026-11-01', centralLigada: false, config: null },
  })
  return Object.fromEntries(
    itens.flatMap(um => (um.competencia === '2026-10' ? [[um.contratoId, um.brutoCentavos]] : [])),
  )
}

async function comoFicou(via: string) {
  const posto = (await ler<Posto>('postos')).find(({ id }) => id === via)!
  const { pessoas } = await casa.folha('2026-10')
  return {
    abertoAte: [FIM, somarDias(FIM, 1)].map(dia => abertoNoDia(posto, dia)),
    faltas: pessoas.find(({ func }) => func.id === via)?.faltas,
    situacao: situacaoDoContrato(await contratoDe(via), await encerramentosDe(via), '2026-11-01').texto,
    aFaturar: (await outubroAFaturar())[via],
  }
}

test('fatura-se até ao último dia, o posto fecha no seguinte e ninguém lá falta, diga-se por onde se disser', async () => {
  em('2026-10-20')
  // The ficha route takes two steps: a notice with the last day, then a confirmation that passes
  // no date and must take it from that notice. The clock is set again in between so the
  // confirmation comes later.
  await gravarEmLote([registro(await contratoDe('ficha'), { tipo: 'notificado', dataEfeito: FIM })])
  em('2026-10-20', '12:01')
  await gravarEmLote([await comOsPostos(await contratoDe('ficha'))])

  await expect(salvar('formulario', { status: 'Encerrado' })).rejects.toThrow(SEM_ULTIMO_DIA)
  // Uma página que o não pergunte também não o encerra.
  await expect(atualizarContrato(await contratoDe('formulario'), { status: 'Encerrado' })).rejects.toThrow(
    SEM_ULTIMO_DIA,
  )
  // The form route does both in one save, and only because the last day is written along with the
  // status.
  expect(await salvar('formulario', { status: 'Encerrado', vigenciaFim: FIM })).toBe('concluido')

  // The October invoices are made by the routine on 1 November. Both routes must give the same R$
  // 15.000,00, the 15 days served.
  em('2026-11-01')
  await casa.rotina('faturarOMes')
  const faturas = await ler<Fatura>('faturas')
  expect(faturas.map(um => [um.contratoId, um.competencia, um.valorCentavos])).toEqual(
    VIAS.map(via => [via, '2026-10', 15_000_00]),
  )
  for (const via of VIAS)
    expect(await comoFicou(via), via).toEqual({
      abertoAte: [true, false],
      faltas: 0,
      situacao: 'Encerrado em 15/10/2026',
      aFaturar: 15_000_00,
    })

  // O que já se encerrou na ficha, e só agora se marca, não pergunta nada.
  expect(await salvar('ficha', { status: 'Encerrado' })).toBeNull()
  // Outro dia escrito só no contrato deixaria os postos no de antes.
  await expect(salvar('formulario', { vigenciaFim: '2026-10-20' })).rejects.toThrow('encerrou-se em 15/10/2026')
  // Going back to Ativo must undo the closing too. The posto is open again on the 16th and nobody
  // punched after the 15th, so the weekdays 16, 19 to 23 and 26 to 30 become 11 absences.
  expect(await salvar('formulario', { status: 'Ativo', vigenciaFim: '' })).toBe('revertido')
  expect(await comoFicou('formulario')).toMatchObject({ abertoAte: [true, true], faltas: 11, situacao: 'Ativo' })
})

test('o contrato que descansava quando acabou não se cobra até ao último dia, diga-se por onde se disser', async () => {
  em('2026-10-20')
  for (const via of VIAS) {
    const id = `suspenso-${via}`
    await gravar(`contratos/${id}`, { ...(await contratoDe('ficha')), status: 'Ativo', vigenciaFim: '' })
    // The suspension arrives as a change to an existing active contract and holds from 1
    // September, so it covers all 15 days of October before the end.
    await banco.atualizar(`${raiz}/contratos/${id}`, { status: 'Suspenso', valeDesde: '2026-09-01' })
  }
  const naFicha = await contratoDe('suspenso-ficha')
  await gravarEmLote([registro(naFicha, { tipo: 'concluido', dataEfeito: FIM, postosQueFecham: [] })])
  for (const via of VIAS) await salvar(`suspenso-${via}`, { status: 'Encerrado', vigenciaFim: FIM })
  em('2026-11-01')
  await casa.rotina('faturarOMes')
  // Both the invoices and the amounts still to bill are checked: a closing on the 15th must not
  // bring back the R$ 15.000,00 charged when the contract was active.
  expect((await ler<Fatura>('faturas')).filter(um => um.contratoId?.startsWith('suspenso'))).toEqual([])
  expect(Object.keys(await outubroAFaturar()).filter(id => id.startsWith('suspenso'))).toEqual([])
})

test('o fim combinado para daqui a meses não é o último dia de serviço, se ninguém o disse; dito, fatura-se até ele', async () => {
  em('2026-10-20')
  const combinado = '2027-06-30'
  await gravar('contratos/longo', { ...(await contratoDe('ficha')), status: 'Ativo', vigenciaFim: combinado })
  // The date equals the agreed end already on the contract, so it proves nothing about the real
  // last day and the save is refused. A different date, 2026-12-31, counts as said and is accepted
  // below.
  await expect(salvar('longo', { status: 'Encerrado', vigenciaFim: combinado })).rejects.toThrow(
    'Notificar encerramento',
  )
  expect(await salvar('longo', { status: 'Encerrado', vigenciaFim: '2026-12-31' })).toBe('concluido')
  em('2026-12-01')
  await casa.rotina('faturarOMes')
  const doLongo = (await ler<Fatura>('faturas')).filter(({ contratoId }) => contratoId === 'longo')
  // The last day lies beyond November, so that month is billed whole, with no daily share.
  expect(doLongo.map(um => [um.competencia, um.valorCentavos])).toEqual([['2026-11', 31_000_00]])
})

test('o contrato guardado como encerrado, sem o dia, ainda muda no resto', async () => {
  await banco.mesclar(`${raiz}/contratos/antigo`, {
    ...(await contratoDe('ficha')),
    status: 'Encerrado',
    vigenciaFim: '',
  })
  // An empty change keeps the status at Encerrado, so no act arises and the missing last day must
  // not block the save.
  expect(await salvar('antigo', {})).toBeNull()
})
