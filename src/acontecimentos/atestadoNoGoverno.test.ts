/*
 * Checks that a sick leave already accepted by the government is corrected there too, whichever
 * screen action changes it. For each case in the table a person is admitted, gets a leave, has it
 * sent, and then has it altered; the drafts that result must match the expected list and cite the
 * receipts of what was sent. Two further tests cover a new leave that must wait for an earlier one
 * to be excluded. All share one house, and the company and settings are written by the first test.
 */
import { expect, test } from 'vitest'
import { afastamentosParaOInss, lancamentoDaPassagem } from '@/afastamentos/afastamentosParaOInss'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO, type Lancamento } from '@/afastamentos/ausencias/lancamento'
import {
  type AtestadoAberto,
  type Correcao,
  cancelarAtestado,
  correcaoDe,
  corrigirAtestado,
  recusarAtestado,
} from '@/afastamentos/saude/atestados/acoesDoAtestado'
import { agruparAtestados } from '@/afastamentos/saude/atestados/grupoDeAtestado'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { juntarAusenciaEDetalhe } from '@/data/gravacao/ausencias'
import { type AcaoDaEscalaZerada, lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { CARGOS_COM_CBO, fichaPronta } from '@/esocial/admissao/paraTestes'
import { empresaPronta } from '@/esocial/empregador/paraTestes'
import { montarEvento } from '@/esocial/eventos/servidor/montarEvento'
import { haEsquemas } from '@/esocial/montagem/esquemasDeTeste'
import { idDoEvento } from '@/esocial/montagem/idDoEvento'
import { errosDoEvento } from '@/esocial/montagem/paraTestes'
import type { EventoEsocial } from '@/esocial/tipos'
import { abrirCasa } from './paraTestes'

/* O governo já tem o afastamento, e só depois se corrige: sai a retificação, ou a exclusão, com o recibo do que ele tem. */

const { em, gravar, ler, servidor } = await abrirCasa('2026-10-01', 'RH')

const eventosDe = async (pessoa: string) =>
  (await ler<EventoEsocial>('esocial_eventos')).filter(({ referencia }) => referencia?.funcionarioId === pessoa)
/**
 * Sends whatever the person has in draft. The first wait lets the triggers finish creating the
 * drafts, since one that appears after the list is read would not be approved; the second lets the
 * sending settle before anyone looks at the outcome.
 */
async function enviar(pessoa: string) {
  await servidor.gatilhos.esperar()
  const eventoIds = (await eventosDe(pessoa)).flatMap(({ id, situacao }) => (situacao === 'rascunho' ? id : []))
  await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/aprovar.acao')>({ acao: 'aprovar', eventoIds })
  await servidor.gatilhos.esperar()
}

const ausenciasDe = async (pessoa: string) =>
  juntarAusenciaEDetalhe(
    await ler<Ocorrencia>('ocorrencias'),
    await ler<DetalheDaOcorrencia>('ocorrencias_detalhe'),
  ).filter(({ funcionarioId }) => funcionarioId === pessoa)
/**
 * Takes the group of the last absence in the list and keeps the days that share its grupoId. The
 * person must already have an absence, because the first group is taken without a check. Callers
 * read it afresh right before acting, so that they work on the current days.
 */
async function ultimoAtestado(pessoa: string): Promise<AtestadoAberto> {
  const ausencias = await ausenciasDe(pessoa)
  const dias = ausencias.filter(({ grupoId }) => grupoId === ausencias.at(-1)?.grupoId)
  return { atestado: agruparAtestados(dias)[0]!, dias, quemPaga: null, leSaude: true, saude: undefined }
}
/**
 * The grupoId joins person and first day, as in ana-2026-10-05, so two leaves of one person stay
 * separate groups.
 */
const lancar = (funcionarioId: string, de: string, ate: string, mesmaDoenca: Lancamento['mesmaDoenca'] = '') =>
  gravarDias(
    diasDoLancamento(
      { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate, mesmaDoenca },
      { funcionarioId, grupoId: `${funcionarioId}-${de}` },
    ),
  )
const zerar = (acao: AcaoDaEscalaZerada) => lancarEscalaZerada(acao, async () => true)
/**
 * Needs a leave already recorded that qualifies for the passage. With the 25 days from 2026-10-05
 * to 2026-10-29, the date given here is the day after the last one. The 'inss' argument reappears
 * in the period ids used below, such as inss_elsa.
 */
async function passarAoInss(pessoa: string) {
  const [passagem] = afastamentosParaOInss({ ausencias: await ausenciasDe(pessoa), periodos: [] })
  await zerar(lancamentoDaPassagem(passagem!, '2026-10-30', 'inss')[0])
}

const vinteECincoDias = (pessoa: string) => lancar(pessoa, '2026-10-05', '2026-10-29')
const noInss = (pessoa: string) => vinteECincoDias(pessoa).then(() => passarAoInss(pessoa))
/**
 * Ten days and then eight, 18 in total, tied together by the 'sim' on the second. Ana's correction
 * cuts that tie, and both events already sent then have to be excluded.
 */
async function dezMaisOito(pessoa: string) {
  await lancar(pessoa, '2026-10-05', '2026-10-14')
  await lancar(pessoa, '2026-11-02', '2026-11-09', 'sim')
}
/**
 * Returns a step instead of acting at once, so the leave is read when the case runs and not when
 * the table is built. Fields not given keep the value they have.
 */
const corrigir = (correcao: Partial<Correcao>) => async (pessoa: string) => {
  const aberto = await ultimoAtestado(pessoa)
  await corrigirAtestado(aberto, { ...correcaoDe(aberto), ...correcao })
}

type Passo = (pessoa: string) => Promise<unknown>
/**
 * The key is the person's id, and the period ids inside the steps are built on it, so renaming a
 * person means changing both. What the first step does is sent before the second one runs; the
 * last list holds the drafts expected afterwards.
 */
const CASOS: Record<string, [nome: string, antes: Passo, depois: Passo, saem: string[]]> = {
  ana: ['afinal era outra doença', dezMaisOito, corrigir({ mesmaDoenca: 'false' }), ['S-3000', 'S-3000']],
  bia: [
    'foi um acidente de trânsito',
    vinteECincoDias,
    corrigir({ acidenteTransito: '2' }),
    ['S-2230 de 2026-10-05 a 2026-10-29'],
  ],
  cida: ['cancelado', vinteECincoDias, async p => cancelarAtestado(await ultimoAtestado(p), 'engano'), ['S-3000']],
  duda: [
    'recusado',
    vinteECincoDias,
    async p => recusarAtestado(await ultimoAtestado(p), { uid: 'dp', nome: 'DP' }, 'não é dela'),
    ['S-3000'],
  ],
  elsa: [
    'voltou antes do fim',
    noInss,
    () => zerar({ acao: 'encerrar', periodoId: 'inss_elsa', fim: '2026-10-25', encurtarAtestado: true }),
    ['S-2230 de 2026-10-05 a 2026-10-25'],
  ],
  flor: [
    'cancelado o que passou ao INSS',
    noInss,
    async p => {
      // The INSS period is cancelled before the leave it grew from. The two went to the government
      // as one event, so a single exclusion is expected.
      await zerar({ acao: 'cancelar', periodoId: 'inss_flor', motivo: 'engano' })
      await cancelarAtestado(await ultimoAtestado(p), 'engano')
    },
    ['S-3000'],
  ],
}

/**
 * The admission event is generated and sent before any leave exists, so the person is already
 * known to the government when the S-2230 follows.
 */
async function admitir(id: string) {
  await gravar(`funcionarios/${id}`, fichaPronta({ id, matricula: id, admissao: '2025-01-02' }))
  const referencia = { tipo: 'pessoa' as const, funcionarioId: id }
  const admissao = { acao: 'gerar' as const, empresaId: 'norte', codigo: 'S-2200', referencia }
  await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/gerar.acao')>(admissao)
  await enviar(id)
}

test('o atestado que se corrige depois de enviado corrige-se no governo, por onde quer que se corrija', async () => {
  const empresa = empresaPronta()
  await gravar('config/dp', { cargos: CARGOS_COM_CBO })
  await gravar('empresas/norte', empresa)
  await gravar('esocial_config/norte', { ambiente: 'falso' })
  // Later than any leave date used in these tests, the last being 2026-11-26.
  em('2026-11-28')
  for (const [pessoa, [nome, antes, depois, saem]] of Object.entries(CASOS)) {
    await admitir(pessoa)
    await antes(pessoa)
    await enviar(pessoa)
    // Taken before the correction, while these events still stand as accepted; they are the
    // receipts the new drafts must cite.
    const recibos = (await eventosDe(pessoa)).flatMap(({ codigo, situacao, recibo }) =>
      codigo === 'S-2230' && situacao === 'aceito' ? recibo! : [],
    )
    await depois(pessoa)
    await servidor.gatilhos.esperar()

    const rascunhos = (await eventosDe(pessoa)).filter(({ situacao }) => situacao === 'rascunho')
    // An exclusion has no inicio in its entrada and is reduced to its code, while a leave also
    // shows its dates, as in S-2230 de 2026-10-05 a 2026-10-25.
    const ditos = rascunhos.map(({ codigo, entrada }) => {
      const { inicio, fim } = (entrada ?? {}) as { inicio?: { dtIniAfast: string }; fim?: { dtTermAfast: string } }
      return inicio ? `${codigo} de ${inicio.dtIniAfast} a ${fim?.dtTermAfast}` : codigo
    })
    expect([nome, ditos]).toEqual([nome, saem])
    const xmls = await Promise.all(
      rascunhos.map(async evento => {
        // A draft that cannot be built becomes an empty string, which yields no receipt and so
        // makes the comparison below fail.
        const montado = await montarEvento(evento, empresa, idDoEvento(1, empresa.cnpj, Date.now()))
        return montado.ok ? montado.xml : ''
      }),
    )
    // The receipt sits in nrRecibo when an event is rectified and in nrRecEvt when it is excluded,
    // hence the two endings. Both lists are sorted because the order of the drafts does not
    // matter, but the counts must agree: one draft for each receipt.
    const citados = xmls.map(xml => /<nrRec(?:ibo|Evt)>([^<]+)/.exec(xml)?.[1])
    expect(citados.sort(), nome).toEqual(recibos.sort())
    if (haEsquemas('esocial')) expect(xmls.flatMap(errosDoEvento), nome).toEqual([])
  }
})

test('o que toma o lugar do atestado, passado ao INSS, espera que o governo exclua o primeiro', async () => {
  await admitir('gina')
  await vinteECincoDias('gina')
  await enviar('gina')
  // Here the leave is sent first and passed to the INSS afterwards, the reverse of noInss, so a
  // second S-2230 has to replace the one already accepted.
  await passarAoInss('gina')
  await servidor.gatilhos.esperar()
  const doAfastamento = async () =>
    (await eventosDe('gina')).flatMap(({ codigo, situacao }) => (codigo === 'S-2230' ? situacao : [])).sort()
  const novo = (await eventosDe('gina')).find(({ codigo, situacao }) => codigo === 'S-2230' && situacao === 'rascunho')
  // Approves the replacement alone and leaves the exclusion in draft, which is what keeps it
  // waiting. The enviar further down approves the remaining draft and releases both.
  const aprovacao = { acao: 'aprovar' as const, eventoIds: [novo!.id] }
  await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/aprovar.acao')>(aprovacao)
  await servidor.gatilhos.esperar()
  expect(await doAfastamento()).toEqual(['aceito', 'aguardando_dependencia'])
  await enviar('gina')
  expect(await doAfastamento()).toEqual(['aceito', 'excluido'])
})

test('e o que cai nos dias de um que foi sem volta também espera, ainda que a volta dele se tenha escrito e largado', async () => {
  // Hides the outer lancar within this test: it records a period through zerar, and a null fim
  // means no return date. The period id comes from loteId and person, hence engano_hugo.
  const lancar = (loteId: string, inicio: string, fim: string | null) =>
    zerar({ acao: 'zerar', loteId, funcionarioIds: ['hugo'], pedido: { inicio, fim, motivo: 'inss-doenca' } })
  await admitir('hugo')
  await lancar('engano', '2026-10-05', null)
  await enviar('hugo')
  await zerar({ acao: 'encerrar', periodoId: 'engano_hugo', fim: '2026-10-25' })
  await servidor.gatilhos.esperar()
  await zerar({ acao: 'cancelar', periodoId: 'engano_hugo', motivo: 'era de outra pessoa' })
  // The new leave starts on 2026-11-02, after the return of 2026-10-25 that was written and then
  // dropped. That return was never sent, so for the government the first leave is still open and
  // covers these days.
  await lancar('certo', '2026-11-02', '2026-11-26')
  await servidor.gatilhos.esperar()
  const novo = (await eventosDe('hugo')).find(({ codigo, situacao }) => codigo === 'S-2230' && situacao === 'rascunho')
  const aprovacao = { acao: 'aprovar' as const, eventoIds: [novo!.id] }
  await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/aprovar.acao')>(aprovacao)
  await servidor.gatilhos.esperar()
  expect((await eventosDe('hugo')).find(({ id }) => id === novo!.id)?.situacao).toBe('aguardando_dependencia')
})
