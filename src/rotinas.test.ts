/*
 * Checks the lookup by which each listed routine finds the tenants where it has work. Each row of
 * `CASOS` goes alone into a tenant of its own, while all the records of `DA_CALMA` share the
 * tenant `calma`. Every record is written before the first lookup; then what a routine's
 * `ondeHaTrabalho` returns goes to `ambientesCom`, whose answer must hold the row's tenant and
 * leave `calma` out.
 */
import type { Rotina } from '@nuvem/servidor/funcoes/funcao'
import { carregarTodos, type PorArquivo } from '@nuvem/servidor/funcoes/registro'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'

const servidor = await abrirServidorDosTestes()
/**
 * The glob gives loaders by path, and the map is keyed by the names that `CASOS` uses. The pattern
 * asks for at least one folder: a `.rotina.ts` file directly beside this test would not be picked
 * up.
 */
const rotinas = new Map(await carregarTodos(import.meta.glob('./*/**/*.rotina.ts') as PorArquivo<Rotina>))

/**
 * Taken once, as ISO text, so both tables mean the same instant by "now". The lookups below get a
 * fresh `Date` a little later, which leaves these records a moment old, never in the future.
 */
const agora = new Date().toISOString()
/** Cada registro que basta, sozinho, para a rotina ter o que fazer numa empresa. */
const CASOS: [rotina: string, porque: string, caminho: string, registro: object][] = [
  ['encerrarRondas', 'uma volta aberta', 'rondas_execucoes/e', { status: 'em_andamento', rondaId: 'apagada' }],
  ['repetirAlarmes', 'um alarme por ler', 'equipe_avisos/u', { alarme: true, criadoEm: agora }],
  ['vigiaDasEscoltas', 'uma missão em rota', 'escoltas/e', { status: 'em_rota' }],
  ['vigiaDasEscoltas', 'uma carga entregue', 'escoltas/e', { status: 'entregue' }],
  [
    'vigiaDasEscoltas',
    'um alerta que ninguém assumiu, de uma missão que já acabou',
    'escoltas_alertas/a',
    { assumidoEm: '', encerradoEm: '', nivel: 1, abertoEm: agora },
  ],
  ['alertarBases', 'um ponto base vazio', 'rondas/r', { tipo: 'permanencia' }],
  ['alertarBases', 'quem saiu da base', 'rondas_execucoes/e', { status: 'em_andamento' }],
  ['alarmarSaidas', 'uma noite de hoje', 'eventos/e', { data: hoje() }],
  ['alarmarSaidas', 'uma noite que acabou de madrugada', 'eventos/e', { data: somarDias(hoje(), -1) }],
  ['bateriaDosAparelhos', 'um celular da rua', 'aparelhos/a', { tipo: 'campo' }],
  ['bateriaDosAparelhos', 'um relógio no navegador', 'aparelhos/a', { tipo: 'navegador', dispositivoPareadoId: 'r' }],
  ['bateriaDosAparelhos', 'um alerta por tirar', 'aparelhos/a', { tipo: 'navegador', alertaDeBateria: { pct: 4 } }],
  ['bateriaDosAparelhos', 'um degrau por esquecer', 'aparelhos/a', { tipo: 'navegador', degrauAvisado: 15 }],
  ['saudeDosRelogios', 'um relógio', 'dispositivos/r', { nome: 'Doca' }],
  ['saudeDosRelogios', 'a parada de um relógio removido', 'relogios_saude/r', { episodio: { id: 'p' } }],
  ['filaDoWhatsApp', 'uma mensagem que espera', 'wa_fila/m', { estado: 'pendente' }],
  ['filaDoWhatsApp', 'a que um servidor morto deixou a meio', 'wa_fila/m', { estado: 'saindo' }],
  ['avisosAtrasados', 'uma entrega', 'assinaturas_entregas/e', { criadaEm: agora, espera: true }],
  ['bensSemFicha', 'um bem sem ficha', 'ativos/a', { nome: 'Rádio' }],
  ['bensSemFicha', 'uma ordem de conserto aberta', 'patrimonio_os/o', { situacao: 'aberta', ativoId: 'a' }],
  ['consultarAsNotas', 'uma nota por autorizar', 'notas_fiscais/n', { situacao: 'processando' }],
  ['consultarAsNotas', 'um cancelamento pedido', 'notas_fiscais/n', { situacao: 'cancelamento_solicitado' }],
  ['diariasDasCanceladas', 'uma remessa cancelada', 'eventos_remessas/r', { status: 'cancelada' }],
  ['entradasEstornadas', 'uma entrega estornada', 'almox_documentos/d', { estornaDocumentoId: 'compra_1' }],
  ['possesPorRefazer', 'uma posse por contar', 'almox_posses/p', { destino: {} }],
  ['possesPorRefazer', 'alguém transferido', 'esocial_transferencias/t', { funcionarioId: 'ana' }],
  ['reembolsosPorConferir', 'um reembolso aprovado', 'despesas_campo/d', { situacao: 'aprovada' }],
  ['lembrarDaConciliacao', 'uma conta no banco', 'contas_financeiras/c', { nome: 'Banco' }],
  ['pontosPorDizer', 'um ponto por dizer', 'escoltas_por_dizer/p', { escoltaId: 'apagada' }],
]

/** O que uma empresa onde nada se passa também tem. */
const DA_CALMA: Record<string, object> = {
  'rondas/r': { tipo: 'percurso' },
  'rondas_execucoes/e': { status: 'concluida', rondaId: 'r' },
  'equipe_avisos/u': { alarme: true, criadoEm: agora, lidoEm: agora },
  'escoltas/e': { status: 'encerrada' },
  'escoltas_alertas/a': { assumidoEm: agora, encerradoEm: agora, nivel: 1, abertoEm: agora },
  'eventos/e': { data: somarDias(hoje(), -2) },
  'aparelhos/a': {
    tipo: 'navegador',
    dispositivoPareadoId: null,
    bateria: 4,
    alertaDeBateria: null,
    degrauAvisado: null,
  },
  'wa_fila/m': { estado: 'enviado' },
  'ativos/a': { derivadoEm: agora },
  'patrimonio_os/o': { situacao: 'concluida' },
  'notas_fiscais/n': { situacao: 'autorizada' },
  'eventos_remessas/r': { status: 'cancelada', diariasMarcadas: true },
  'almox_documentos/d': { tipo: 'entrada' },
  'almox_posses/p': { emOrdem: true },
  'despesas_campo/d': { situacao: 'aprovada', reembolsoCancelado: false },
}

test('a rotina sabe em que empresas tem o que fazer, e não passa pelas outras', async () => {
  const { banco } = servidor
  // The row's index names its tenant: row 0 is written to `orgs/e0/rondas_execucoes/e`, row 1 to
  // `orgs/e1/equipe_avisos/u`. Rows that reuse a path, such as the two on `escoltas/e`, therefore
  // don't overwrite each other, and each record has to be enough by itself.
  for (const [i, [, , caminho, registro]] of CASOS.entries())
    await banco.semGatilhos().gravar(`orgs/e${i}/${caminho}`, registro)
  // These all live together, so a single record wrongly taken for work is enough to bring `calma`
  // into a routine's answer. Several sit on a path that `CASOS` also uses, with only the state
  // changed: `wa_fila/m` is `enviado` here, `pendente` or `saindo` there.
  for (const [caminho, registro] of Object.entries(DA_CALMA))
    await banco.semGatilhos().gravar(`orgs/calma/${caminho}`, registro)
  // Walks `CASOS` in the same order as the writes, which is what makes `i` point to the right
  // tenant again.
  for (const [i, [nome, porque]] of CASOS.entries()) {
    // A name that is not in the map, or a routine without `ondeHaTrabalho`, throws here and ends
    // the test before the remaining rows are looked at.
    const achadas = await banco.ambientesCom(rotinas.get(nome)!.ondeHaTrabalho!(new Date()))
    // Contains, not equals: a routine with several rows finds all their tenants at once.
    // `vigiaDasEscoltas` has rows 2, 3 and 4, so its answer holds `e2`, `e3` and `e4` each time.
    // The message names the row, since the loop is one single test.
    expect(achadas, `${nome}: ${porque}`).toContain(`e${i}`)
    // For dates this pins the edge: `alarmarSaidas` must find the nights of today and of
    // yesterday, but `calma` has one from two days ago, which must stay out.
    expect(achadas, nome).not.toContain('calma')
  }
})
