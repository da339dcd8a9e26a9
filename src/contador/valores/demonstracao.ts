/*
 * Builds the accountant's demonstration data for one company: batches with their items, published
 * values, the trail, the default withholding rule and the divergences. The example batches come
 * first; those with a `seq` turn into published values, and the values in force today then feed
 * both the withholding rule and the divergences. Dates are counted from `hoje`, so the story keeps
 * its shape on whatever day it is generated.
 */
import type { Empresa } from '@/cadastro/tipos'
import { baseComPublicadas } from '@/data/base/fonte'
import { porTributo } from '@/data/base/tributosRetidos'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { PREFIXO_DO_DE_PARA } from '@/data/contador/dePara'
import { CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import { type ItemDoRascunho, VALORES } from '@/data/contador/valorDoContador'
import { escoposEmJogo, valoresDoDia } from '@/data/contador/vigencia'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { type CategoriaFinanceira, type GrupoDeCategoria, planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { CONTADORA_DE_EXEMPLO, EMPRESA_DO_CONTADOR as empresaId } from '../convidar/demonstracao/contadores'
import { TRILHA } from '../tipos'
import { camposDoRegistro, estaEmAberto, type RegistroNoAlcance } from '../trava/camposDoRegistro'
import { divergenciaDoCampo } from '../trava/divergenciasDosCampos'
import type { RegistroGerenciado } from '../trava/traducoes'
import { chaveDoCatalogo } from './chaves'
import { chavesDoDePara, type DeParaDaConta } from './dePara'
import { importarLinhaDeBase } from './importarLinhaDeBase'
import { idDaLinhaDeBase, novoRascunho, valorDoItem } from './lote'
import { DIVERGENCIAS, ITENS, LOTES, type LoteDoContador } from './tipos'

const { uid, nome } = CONTADORA_DE_EXEMPLO
const INSCRICAO = 'cnpj.inscricao_municipal'

/**
 * Applies to the whole company with no end date. Account mapping keys are not in the catalogue, so
 * their unit falls back to 'tabela'.
 */
const item = (chave: string, valor: unknown, inicio: Dia, justificativa: string): ItemDoRascunho => ({
  empresaId,
  chave,
  valor,
  justificativa,
  dimensoes: {},
  evidencia: null,
  fonte: null,
  escopo: { tipo: 'cnpj', id: empresaId },
  vigencia: { inicio, fim: null },
  unidade: chaveDoCatalogo(chave)?.unidade ?? 'tabela',
})

type Conta = [conta: string, natureza: string, referencial: string]

const CONTRAPARTIDAS: Record<string, Conta | undefined> = {
  clientes: ['1.1.02.001', '01', '1.01.02.02.01'],
  tributos_retidos: ['1.1.03.001', '01', '1.01.02.04'],
  fornecedores: ['2.1.01.001', '02', '2.01.01.03.01'],
}

/** Sem o número de cada conta, que vem depois. */
const CONTAS_DO_GRUPO: Record<GrupoDeCategoria, Conta> = {
  'receita-operacional': ['3.1.01', '04', '3.01.01.01.01'],
  'custo-operacional': ['4.1.01', '04', '3.01.01.07.01'],
  'despesa-operacional': ['4.1.01', '04', '3.01.01.07.01'],
  investimento: ['1.2.01', '01', '1.02.03.01.05'],
  financiamento: ['2.1.02', '02', '2.01.01.07.01'],
}
/**
 * Takes precedence over the group's account, for a category whose nature differs from that of its
 * group.
 */
const CONTAS_DA_CATEGORIA: Record<string, Conta | undefined> = { 'fin-socios': ['2.3.01', '03', '2.03.01.01.01'] }

/**
 * Gives an account to each key that `chavesDoDePara` lists, the counterparts included.
 */
function contasDoEscritorio(acervo: Acervo, desde: Dia): ItemDoRascunho[] {
  const dp = acervo<{ id: string; categoriasFinanceiras?: CategoriaFinanceira[] }>('config').find(
    ({ id }) => id === 'dp',
  )
  const categorias = planoDeContasEfetivo(dp?.categoriasFinanceiras)
  return chavesDoDePara(categorias).map(({ chave }, i) => {
    const id = chave.slice(PREFIXO_DO_DE_PARA.length)
    // An id that is not in the effective plan, such as a counterpart's, takes the expense group so
    // that an account can still be composed.
    const grupo = categorias.find(categoria => categoria.id === id)?.grupo ?? 'despesa-operacional'
    const [ramo, ...resto] = CONTAS_DA_CATEGORIA[id] ?? CONTAS_DO_GRUPO[grupo]
    const propria: Conta = [`${ramo}.${String(i + 1).padStart(3, '0')}`, ...resto]
    // Counterparts have a complete account of their own, so the composed one is set aside for
    // them.
    const [conta_do_escritorio, natureza_ecd, referencial_lr_lp] = CONTRAPARTIDAS[id] ?? propria
    const conta: DeParaDaConta = { categoria_tarvo: id, conta_do_escritorio, natureza_ecd, referencial_lr_lp }
    return item(chave, conta, desde, 'Conta do plano do escritório.')
  })
}

/**
 * The order matters: targets give the inherited items, items form the batches, batches give the
 * values, and the values in force are compared with the targets again at the end.
 */
function gerar(hoje: Dia, acervo: Acervo) {
  const haDias = (dias: number) => `${somarDias(hoje, -dias)}T13:00:00.000Z`
  // First day of the month that many months away. With `hoje` at 2026-03-10, 2 gives 2026-05-01
  // and -26 gives 2024-01-01.
  const diaUm = (meses: number) => somarMeses(`${hoje.slice(0, 7)}-01`, meses)
  // A company record has no `empresaId`, so its own id stands in; contracts are matched by the
  // company they belong to. Closed records stay out.
  const alvos = (['empresas', 'contratos'] as const).flatMap(alcance =>
    acervo<RegistroGerenciado>(alcance)
      .filter(registro => (registro.empresaId ?? registro.id) === empresaId && estaEmAberto(alcance, registro))
      .map((registro): RegistroNoAlcance => ({ alcance, registro, empresaId })),
  )
  const daEmpresa = acervo<Empresa>('empresas').find(({ id }) => id === empresaId)!.nome
  // The baseline is derived from the records themselves, against a base with no published lines.
  // Whatever comes back besides the items is spread into the first batch.
  const { itens: herdados, ...achados } = importarLinhaDeBase(
    empresaId,
    alvos,
    [],
    somarDias(hoje, -110),
    baseComPublicadas([]),
  )

  type Exemplo = [id: string, titulo: string, dias: number, ItemDoRascunho[], Partial<LoteDoContador>]
  // `seq` tells the published batches from the pending one. The change of regime has none, so it
  // waits for approval. It starts on 1 January of the year after the one reached two months ahead:
  // from 2026-03-10 that is 2027-01-01, and from 2026-11-10 it is 2028-01-01.
  const exemplos: Exemplo[] = [
    [
      idDaLinhaDeBase(empresaId, 1),
      `Linha de base — ${daEmpresa}`,
      110,
      // A inscrição foi trocada no cadastro enquanto a Central estava desligada.
      herdados.map(um => (um.chave === INSCRICAO ? { ...um, valor: '0.418.220-7' } : um)),
      { seq: 1, origem: 'linha_de_base', ...achados },
    ],
    ['lote-do-de-para', 'Plano de contas do escritório', 100, contasDoEscritorio(acervo, diaUm(-26)), { seq: 2 }],
    [
      'lote-do-valor-futuro',
      'Carga aproximada do próximo semestre',
      3,
      [item('cnpj.carga_aproximada.federal', 134_500, diaUm(2), 'Tabela nova da carga tributária aproximada.')],
      { seq: 3 },
    ],
    [
      'lote-esperando',
      'Mudança para o Lucro Real',
      1,
      [
        item(
          CHAVE_DO_REGIME,
          'real',
          `${Number(diaUm(2).slice(0, 4)) + 1}-01-01`,
          'A receita passa do teto do Presumido.',
        ),
      ],
      { situacao: 'aguardando_aprovacao' },
    ],
  ]
  const lotes = exemplos.map(([id, titulo, dias, itens, resto]) => {
    const em = haDias(dias)
    const publicado = resto.seq ? { situacao: 'publicado' as const, publicadoEm: em } : {}
    // `resto` is spread last, so a status given in the example wins over the one set here.
    const lote = { id, ...novoRascunho({ empresaId, titulo, enviadoPorUid: uid, ...publicado, ...resto }, uid, em) }
    // Numbering restarts at item-1 in each batch, which causes no clash because items are stored
    // under their batch's path.
    const guardados = itens.map((um, i) => ({ ...um, id: `item-${i + 1}`, atualizadoPorUid: uid, atualizadoEm: em }))
    return { lote, em, itens: guardados }
  })
  // The batch awaiting approval yields no values, so its regime does not affect what is computed
  // below.
  const valores = lotes.flatMap(({ lote, em, itens }) =>
    lote.seq ? itens.map(um => valorDoItem(um, lote, lote.seq!, em)) : [],
  )
  // As of today, the value that starts in two months is published but not yet in force.
  const vigentes = valoresDoDia(valores, hoje)
  // A tax counts as withheld when the company-wide value is exactly true; a missing or null value
  // counts as not withheld.
  const retidos = porTributo(
    'Retido',
    tributo => vigentes(`retencao.sofre.${tributo}`, escoposEmJogo(empresaId))?.valor === true,
  )
  const regraPadrao = { ...retidos, seguirLei: { pccPct: true } }

  // The divergences come from comparing the records with the values in force. The inscription
  // replaced in the baseline batch is what sets one apart from the company's record. They are
  // dated five days ago, after the published batches that are older.
  return [
    ...lotes.flatMap(({ lote, em, itens }) => [
      documento(LOTES, lote),
      ...itens.map(um => documento(`${LOTES}/${lote.id}/${ITENS}`, um)),
      documento(TRILHA, {
        id: lote.id,
        em: new Date(em),
        acao: lote.seq ? 'publicar' : 'pedir-aprovacao',
        alvo: lote.titulo,
        resumo: '',
        empresaId,
        publico: true,
        origem: 'contador',
        quemUid: uid,
        quemNome: nome,
      }),
    ]),
    documento('config', { id: 'dp', retencoes: regraPadrao }),
    ...valores.map(valor => documento(VALORES, valor)),
    ...alvos.flatMap(alvo =>
      camposDoRegistro(alvo, vigentes)
        .flatMap(campo => divergenciaDoCampo(alvo, campo, haDias(5)) ?? [])
        .map(divergencia => documento(DIVERGENCIAS, divergencia)),
    ),
  ]
}

/**
 * `gerar` reads companies, contracts and the `dp` settings from the collection, so it has to run
 * after the parts listed here.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['faturamento/contratos', 'faturamento/fiscal', 'financeiro/plano'],
  gerar,
}
