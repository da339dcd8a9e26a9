/*
 * Takes one employee through suspension, dismissal for cause, reinstatement by court order and the
 * fall of that order, checking payroll and post after each step. Events are generated and then
 * accepted by the simulated government before anything is read. The first test leaves her
 * dismissed with the settlement paid, which the later cases start from; each of them ends by
 * deleting its reinstatement, so that the next finds the same state.
 */
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { feriasPagasEmTermoSemEfeito } from '@/afastamentos/rescisao/jaPago'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { type Dia, diaDaSemana, diasDoMes, type Mes } from '@/data/calendario/dias'
import { lotadosNoDia } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import type { EventoDaPessoa } from '@/esocial/pessoas/vinculo'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { abrirCasa, anaNaPortaria, oGovernoAceita } from './paraTestes'

/* Suspensa três dias em fevereiro, despedida por justa causa em março; em novembro o tribunal manda-a voltar. */

const casa = await abrirCasa('2026-02-09', 'RH')
const { em, gravar, ler, baterPonto, folha, banco } = casa
const { empresaId, ficha } = await anaNaPortaria({ gravar }, '2025-03-03')

const gerar = (codigo: string, origem?: Record<string, unknown>) =>
  pedirAoEsocial<typeof import('@/esocial/eventos/servidor/gerar.acao')>({
    ...{ acao: 'gerar', codigo, empresaId },
    referencia: { tipo: 'pessoa', funcionarioId: 'ana' },
    ...(origem && { origem }),
  })
const trabalhar = (mes: Mes, veio: (dia: Dia) => boolean) =>
  baterPonto(
    'ana',
    diasDoMes(mes).filter(dia => ![0, 6].includes(diaDaSemana(dia)) && veio(dia)),
    'E08:00 S12:00 E13:00 S17:00',
  )
/**
 * People on the payroll and people leaving are put together, so she is found in whichever list
 * holds her. Each entry is absences and salary net of them, in centavos; an empty list means she
 * is not in that month at all.
 */
async function noMes(mes: Mes) {
  const { pessoas, saidas } = await folha(mes, empresaId)
  return [...pessoas, ...saidas].map(({ faltas, r }) => [faltas, r.salarioBase - r.descontoFaltas])
}
/** Quem o posto esperava num dia em que ela estava fora, e num depois da volta. */
const noPosto = async () => {
  const lotacoes = await ler<Lotacao>('escalas')
  return ['2026-07-15', '2026-11-18'].map(dia => lotadosNoDia(lotacoes, 'p', dia).length)
}
const feriasJaPagas = async () => feriasPagasEmTermoSemEfeito(await ler<Rescisao>('rescisoes'), ficha, [])

// The admission has to be accepted first, as the dismissal and the return are later events of the
// same employment.
await gerar('S-2200')
await oGovernoAceita(casa)

test('os três dias de suspensão descontam-se, e a justa causa só deixa o que já era dela', async () => {
  const suspensao = { ...LANCAMENTO_EM_BRANCO, motivo: 'suspensao', de: '2026-02-10', ate: '2026-02-12' }
  await gravarDias(diasDoLancamento(suspensao, { funcionarioId: 'ana', postoId: 'p', grupoId: 's' }))
  await trabalhar('2026-02', dia => dia < '2026-02-10' || dia > '2026-02-12')
  await trabalhar('2026-03', dia => dia <= '2026-03-10')
  em('2026-03-11')
  // Three days at 100_00 come off 3000_00.
  expect(await noMes('2026-02')).toEqual([[3, 2700_00]])
  const origem = await congelarAcerto(banco, 'ana', { vale: '0', desligamento: '2026-03-10', motivo: 'justa-causa' })
  // She was admitted on 3 March 2025, so a full year had passed by 10 March and that holiday is
  // already hers, with its third. Nothing proportional appears in the list.
  expect(origem.verbas.map(({ id }) => id)).toEqual(['saldo', 'ferias-venc', 'ferias-venc-terco', 'inss'])
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: 'ana', origem } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)
  await oGovernoAceita(casa)
  // Marks the expenses as paid, so that the later checks deal with money she has already received.
  for (const { id } of await ler('despesas'))
    await gravar(`despesas/${id}`, { status: 'Pago', dataPagamento: '2026-03-20' })
  // The November date is empty here as well, since no return has been ordered yet.
  expect([await noMes('2026-07'), await noPosto()]).toEqual([[], [0, 0]])
})

// The effect date decides which pay is due. From 11 March, the day after the dismissal, July and
// November are both whole. From August, July is worth zero. From 16 November only fifteen of
// thirty days count, 1500_00.
test.each<[string, Dia, noMesDaVolta: number, deFora: number]>([
  ['com os salários de todo o tempo', '2026-03-11', 3000_00, 3000_00],
  ['com eles desde agosto', '2026-08-01', 3000_00, 0],
  ['sem eles', '2026-11-16', 1500_00, 0],
])(
  'o tribunal manda-a voltar %s: os meses fora não são faltas, nem dias no posto',
  async (_, dtEfeito, volta, fora) => {
    em('2026-11-16', '07:00')
    const decisao = { tipo: 'reintegracao', tpReint: '1', nrProcJud: '00012344220265010005', nrLeiAnistia: null }
    await gerar('S-2298', { ...decisao, dtEfetRetorno: '2026-11-16', dtEfeito })
    await oGovernoAceita(casa)
    await trabalhar('2026-11', dia => dia >= '2026-11-16')
    em('2026-12-01')
    // July shows no absences even where it pays nothing, and the post did not expect her then even
    // where it pays in full.
    expect([await noMes('2026-11'), await noMes('2026-07'), await noPosto()]).toEqual([
      [[0, volta]],
      [[0, fora]],
      [0, 1],
    ])

    // Os trinta dias que o termo pagou voltam a ser dela, e o dinheiro já o recebeu.
    expect(await feriasJaPagas()).toEqual([expect.stringMatching(/já pagou R\$\s4\.000,00 de férias/)])
    const deMarco = (await casa.aConferir('2026-03', empresaId))['pago-em-termo-sem-efeito']
    // The \s also accepts the non-breaking space that currency formatting may put after R$.
    expect(deMarco).toEqual([expect.stringMatching(/: R\$\s1\.000,00 no termo de 10\/03$/)])

    // O recurso da empresa vence, e a saída volta a valer.
    const reintegracao = (await ler<EventoDaPessoa>('esocial_eventos')).find(
      ({ codigo, situacao }) => codigo === 'S-2298' && situacao === 'aceito',
    )!
    // The event was found as the first accepted S-2298, which relies on those deleted in earlier
    // cases no longer having that status.
    const pedido = { acao: 'excluir', empresaId, eventoId: reintegracao.id, motivo: 'a decisão caiu' } as const
    await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/excluir.acao')>(pedido)
    await oGovernoAceita(casa)
    // With the return gone she is off the payroll again, in December too, and the holiday paid in
    // the settlement no longer needs a warning.
    expect([await noMes('2026-07'), await noMes('2026-12'), await feriasJaPagas()]).toEqual([[], [], []])
  },
)
