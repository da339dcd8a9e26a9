/*
 * Proves that saving a form keeps what someone else stored while it was open. Each case names a
 * document, the state the form was opened with, a colleague's change, the save and the expected
 * mix of both. A shared test body writes the first state, applies the colleague's change and only
 * then saves from the stale copy, so a save that sent the whole form back would undo the
 * colleague's work. Two further tests cover parameters still at their defaults and the closing of
 * a measurement. All of them share one test server, and some reuse the same documents, so each
 * writes its own starting state.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { gravarParametros } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Sindicato } from '@/convencoes/instrumentos'
import { convencao, versoes } from '@/convencoes/regua/paraTestes'
import { gravarSindicato, sindicatoEmEdicao } from '@/convencoes/sindicatos/gravarSindicato'
import { instrumentoEmEdicao } from '@/convencoes/sindicatos/instrumentos/edicao'
import { gravarInstrumento } from '@/convencoes/sindicatos/instrumentos/gravarInstrumento'
import { abrirPosto } from '@/escalas/postos/formularioDoPosto'
import { salvarPosto } from '@/escalas/postos/salvarPosto'
import type { Posto } from '@/escalas/tipos'
import { fecharMedicao, gravarMedicao } from '@/faturamento/medir/gravarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import { gravarAlcadas } from '@/financeiro/aprovar/politica/gravarAlcadas'
import { rascunhoDasAlcadas } from '@/financeiro/aprovar/politica/rascunhoDasAlcadas'
import type { CentroDeCusto } from '@/financeiro/plano/centrosDeCusto'
import { formularioDoCentro, registroDoCentro } from '@/financeiro/plano/formularioDoCentro'
import { salvarCentro } from '@/financeiro/plano/gravarCentros'
import { gravarContaFixa, rascunhoDaContaFixa } from '@/financeiro/recorrentes/gravarContaFixa'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Membro } from '@/usuarios/grupos/membros'
import { gravarPessoa } from '@/usuarios/pessoas/gravarPessoa'
import { abrirPessoa } from '@/usuarios/pessoas/rascunho'

/**
 * Top-level `await` finishes the sign-in and the two writes below before any test runs; they
 * happen once, not per test.
 */
const { servidor } = await entrarNoAmbienteDeTeste()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
// `MEDICAO` points to contract `k`, and the access case moves Bia to group `g2`, so both are
// stored beforehand.
await servidor.banco.gravar(`${RAIZ}/contratos/k`, { numero: 'K' })
await servidor.banco.gravar(`${RAIZ}/grupos/g2`, { nome: 'Portaria' })

interface Formulario {
  /**
   * Path below `RAIZ`, as collection and id.
   */
  lugar: string
  /**
   * Serves twice: it is the document first stored and, in the cases below, the stale copy that
   * `salvar` starts from.
   */
  aberto: object
  /** O que um colega grava com o formulário aberto. */
  colega: object
  /** Muda outro campo, e salva. */
  salvar: () => Promise<unknown>
  /**
   * Checked with `toMatchObject`: object keys not listed are ignored, but arrays must have the
   * same length.
   */
  fica: object
}

const AUTORIA = { em: '2026-03-02T10:00:00Z', porNome: 'Marta', porUid: 'm', motivo: 'Ajuste' }
const COMPRAS = {
  alcadas: [{ ateCentavos: 500_000, papel: 'Financeiro' }],
  especificas: [],
  quemLancaNaoAprova: false,
}
const CONTA = { descricao: 'Aluguel', valorCentavos: 300_000, diaVencimento: 5, vigenciaInicio: '2026-01' }
const CONVENCAO = convencao('cct', { versoes: versoes({ adicionais: { noturnoPercentual: 20 } }) })
const POSTO = { nome: 'Torre', clienteId: 'c', status: 'Ativo', endereco: { logradouro: 'A' } } as unknown as Posto
const SINDICATO: Sindicato = {
  id: 's',
  nome: 'Sindicato V',
  cnpj: '',
  tipo: 'laboral',
  categoria: 'Vigilância',
  base: { uf: 'RJ', municipios: [] },
}
const CENTRO: CentroDeCusto = { id: 'cc', nome: 'Base' }
/**
 * Has `grupoId` but no `gruposIds`, the older shape; the save is expected to fill in both.
 */
const BIA: Membro = { id: 'bia', uid: 'bia', nome: 'Bia', role: 'RH', ativo: true, grupoId: 'g1' }
const MEDICAO = {
  id: 'm',
  contratoId: 'k',
  competencia: '2026-02',
  status: 'Aberta',
  postos: [{ postoId: 'p', turnosCobertos: 1 }],
  indicadores: [{ id: 'i', nome: 'Uniforme', pontosObtidos: 0 }],
} as unknown as Medicao

const FORMULARIOS: Record<string, Formulario> = {
  'alçadas de aprovação': {
    lugar: 'config/dp',
    aberto: { compras: COMPRAS },
    colega: { 'compras.alcadas': [{ ateCentavos: 100_000, papel: 'Admin' }] },
    // The form flips `quemLancaNaoAprova` while its own tiers still say 500_000; the stored tiers
    // must stay at the colleague's 100_000, and the reason from `AUTORIA` must appear in a
    // one-entry history.
    salvar() {
      const salvo = rascunhoDasAlcadas(COMPRAS)
      const edicao = { salvo, form: { ...salvo, quemLancaNaoAprova: true }, guardadas: COMPRAS }
      return gravarAlcadas((mudanca, aoAbrir = {}, ler) => gravarParametros(mudanca, aoAbrir, ler), edicao, AUTORIA)
    },
    fica: {
      compras: {
        alcadas: [{ ateCentavos: 100_000, papel: 'Admin' }],
        quemLancaNaoAprova: true,
        historico: [{ motivo: 'Ajuste' }],
      },
    },
  },
  'conta recorrente': {
    lugar: 'contas_fixas/f',
    aberto: CONTA,
    colega: { valorCentavos: 350_000 },
    // The day is typed as the text `'8'` and must be stored as the number 8. The untouched draft
    // goes along as the state at opening, which shows that the amount was not edited here.
    salvar() {
      const salvo = rascunhoDaContaFixa(CONTA)
      return gravarContaFixa('f', { ...salvo, diaVencimento: '8' }, salvo)
    },
    fica: { valorCentavos: 350_000, diaVencimento: 8 },
  },
  convenção: {
    lugar: 'instrumentos/cct',
    aberto: CONVENCAO,
    colega: { versoes: versoes({ adicionais: { noturnoPercentual: 20 }, horaExtra: { percentual: 60 } } as never) },
    salvar: () => gravarInstrumento({ ...instrumentoEmEdicao(CONVENCAO), nome: 'Outro nome' }, CONVENCAO, []),
    fica: { nome: 'Outro nome', versoes: [{ clausulas: { horaExtra: { percentual: 60 } } }] },
  },
  posto: {
    lugar: 'postos/p',
    aberto: POSTO,
    colega: { fechaNoFeriado: true, 'endereco.numero': '10' },
    // Both people change the same nested `endereco`: the colleague adds `numero`, the form changes
    // `logradouro`. Writing the address back as one object would lose the number.
    salvar() {
      const aoAbrir = abrirPosto(POSTO)
      const form = { ...aoAbrir, nome: 'Torre B', endereco: { ...aoAbrir.endereco, logradouro: 'B' } }
      return salvarPosto({ form, aoAbrir, risco: null, daFolha: true }, 'p', () => {})
    },
    fica: { nome: 'Torre B', fechaNoFeriado: true, endereco: { logradouro: 'B', numero: '10' } },
  },
  sindicato: {
    lugar: 'sindicatos/s',
    aberto: SINDICATO,
    colega: { categoria: 'Asseio' },
    // The municipalities are edited as text and stored as a list; `uf`, in the same `base`, has to
    // survive.
    salvar: () => gravarSindicato({ ...sindicatoEmEdicao(SINDICATO), municipios: 'Niterói' }, SINDICATO, []),
    fica: { categoria: 'Asseio', base: { uf: 'RJ', municipios: ['Niterói'] } },
  },
  'centro de custo': {
    lugar: 'centros_custo/cc',
    aberto: CENTRO,
    colega: { responsavelUid: 'bia', responsavelNome: 'Bia' },
    salvar: () => salvarCentro(registroDoCentro({ ...formularioDoCentro(CENTRO), nome: 'Obras' }), CENTRO),
    fica: { nome: 'Obras', responsavelUid: 'bia', responsavelNome: 'Bia' },
  },
  'acesso antigo, com um grupo só': {
    lugar: 'usuarios/bia',
    aberto: BIA,
    colega: { 'permissoes.modulos': ['ponto'] },
    salvar() {
      const salvo = abrirPessoa(BIA)
      return gravarPessoa(BIA, salvo, { ...salvo, grupoId: 'g2' }, { modeloSoma: false, contribuicao: null })
    },
    fica: { grupoId: 'g2', gruposIds: ['g2'], permissoes: { modulos: ['ponto'] } },
  },
  medição: {
    lugar: 'medicoes/m',
    aberto: MEDICAO,
    colega: { postos: [{ postoId: 'p', turnosCobertos: 30 }] },
    // The form still carries 1 covered shift when it saves, while the stored document already has
    // 30. Only the indicator's points differ from `MEDICAO`, so only they may change.
    salvar: () =>
      gravarMedicao({ ...MEDICAO, indicadores: [{ ...MEDICAO.indicadores[0]!, pontosObtidos: 7 }] }, MEDICAO),
    fica: { postos: [{ turnosCobertos: 30 }], indicadores: [{ pontosObtidos: 7 }] },
  },
}

test.each(Object.entries(FORMULARIOS))(
  '%s: dois a abrem, cada um muda um campo, e os dois ficam',
  async (_, { lugar, aberto, colega, salvar, fica }) => {
    await servidor.banco.gravar(`${RAIZ}/${lugar}`, aberto as never)
    // Has to come between the first write and `salvar`; applied later, it would never meet a stale
    // form and the test would prove nothing.
    await servidor.banco.atualizar(`${RAIZ}/${lugar}`, colega as never)
    await salvar()
    expect(await servidor.banco.ler(`${RAIZ}/${lugar}`)).toMatchObject(fica)
  },
)

// The stored document has neither `cargos` nor `perfis`, while the opening state passed in has the
// factory lists. That difference must not block the edit: both lists, each without its first
// entry, have to be stored.
test('os cargos e os perfis de fábrica mudam-se também depois de gravado outro parâmetro', async () => {
  await servidor.banco.gravar(`${RAIZ}/config/dp`, { toleranciaAtrasoMin: 7 })
  const { cargos, perfis } = PARAMETROS_DO_DP_PADRAO
  const novos = { cargos: cargos.slice(1), perfis: perfis.slice(1) }
  await gravarParametros(novos, PARAMETROS_DO_DP_PADRAO)
  expect(await servidor.banco.ler(`${RAIZ}/config/dp`)).toMatchObject(novos)
})

// The stored month is 2026-03 and the first call brings 2026-02, so closing is refused. The second
// call brings the stored month and succeeds, which shows that the refusal came from the mismatch.
test('só se fecha a medição com os números que se conferiu', async () => {
  await servidor.banco.gravar(`${RAIZ}/medicoes/m`, { ...MEDICAO, competencia: '2026-03' } as never)
  // Without this `await`, the second closing could start before the refusal had been checked.
  await expect(fecharMedicao('m', MEDICAO, { status: 'Fechada', valores: {} })).rejects.toThrow(
    'Outra pessoa mudou esta medição',
  )
  await fecharMedicao('m', { ...MEDICAO, competencia: '2026-03' }, { status: 'Fechada', valores: {} })
  expect(await servidor.banco.ler(`${RAIZ}/medicoes/m`)).toMatchObject({ status: 'Fechada' })
})
