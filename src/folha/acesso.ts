/*
 * Declares who reads and writes each collection of the folha, which fields the server signs or
 * keeps to itself, and which are inherited from another collection. The functions above the table
 * decide the writes that need more than a single right, looking at the document before and after
 * the change. A second table does the same for the configuration, where the payment days have a
 * rule of their own on top of the dp entry.
 */
import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { camposMudados, naoApaga, naoMudou } from '@nuvem/comum/mudanca'
import { hoje } from '@/data/calendario/fuso'
import { type Ator, atorPode, doServidor, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { camposSoDe } from '@/sessao/permissoes/leitores'
import { gravaConfigDeContracheques, gravaContracheque } from './contracheques/regrasDeGravacao'
import { cuidaDaFolha, fechaAFolha } from './direitos'
import { LEITORES_DA_MARCA } from './leitores'
import type { DiasDePagamento } from './parametros/diasDePagamento'
import { mantemOsMesesPassados } from './parametros/versoesDosDias'

/**
 * Gives every collection of lines the same three field lists, by registroId, by person and month,
 * and by month; outros adds those that only one collection needs.
 */
const linhasDe = (colecao: ColecaoConhecida, ...outros: string[][]) =>
  doServidor(colecao, ['registroId'], ['funcionarioId', 'competencia'], ['competencia'], ...outros)

/**
 * The only fields a person may touch when dismissing a difference. Any other changed field, such
 * as ultimaMudancaEm, makes the whole write fail.
 */
const DA_DISPENSA = ['competencia', 'funcionarioId', 'dispensa', 'criadoEm', 'atualizadoEm', 'empresaDaPessoa']

/**
 * A deletion fails here, because without depois there is no porUid to match the writer. A creation
 * may set competencia and funcionarioId, but an update must leave them as they were, so a dispensa
 * can't be moved to another person or month.
 */
function dispensaDiferenca(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const dispensa = mudanca.depois?.dispensa as { porUid?: string } | undefined
  return (
    fechaAFolha(quem) &&
    dispensa?.porUid === quem.uid &&
    camposMudados(mudanca).every(campo => DA_DISPENSA.includes(campo)) &&
    (!mudanca.antes || naoMudou(mudanca, ['competencia', 'funcionarioId']))
  )
}

/**
 * Looks at the state after the change. A lote left as preparado needs only cuidaDaFolha, but one
 * that ends as lancado also needs Admin or Financeiro, even if it was lancado already and another
 * field changed.
 */
const escreveLote = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  cuidaDaFolha(quem) &&
  naoApaga(mudanca) &&
  (mudanca.depois?.estado !== 'lancado' || temPapel(quem, 'Admin', 'Financeiro'))

const SO_DA_EMPRESA = camposSoDe('da-empresa', LEITORES_DA_MARCA)

/**
 * Only portal accounts get hidden fields; for the others the list is empty. For a portal of
 * company e1, a field x gives "!e1/x". Without a company the id part is empty, but the entry is
 * still made.
 */
const ocultosDaMarca = ({ tipo, portal }: Ator) =>
  tipo === 'portal' ? SO_DA_EMPRESA.map(campo => `!${portal?.empresaId ?? ''}/${campo}`) : []

/**
 * Where an entry starts with a spread, the keys written after it win over those of the same name,
 * so the order matters. The two entries with le and escreve returning false are closed to every
 * ator.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  folhas_fechadas: doServidor('folhas_fechadas', ['competencia'], ['pagaAte']),
  folhas_fechadas_linhas: linhasDe(
    'folhas_fechadas_linhas',
    ['cobrouDecimo', 'competencia'],
    ['pagaComAAnterior', 'competencia'],
    ['linha.r.liquido', 'competencia'],
  ),
  folhas_fechadas_versoes: doServidor('folhas_fechadas_versoes', ['competencia']),
  folhas_fechadas_versoes_linhas: linhasDe('folhas_fechadas_versoes_linhas'),
  // Quem lança uma falta precisa saber se o mês já foi pago, e não quanto.
  meses_fechados: {
    ...doServidor('meses_fechados'),
    copiaDe: {
      colecao: 'folhas_fechadas',
      campos: ['competencia', 'empresaId', 'apuradoAte', 'fechadaEm', 'reabertaEm'],
    },
  },
  lancamentos_previa: doServidor(
    'lancamentos_previa',
    ['competencia'],
    ['recorrente'],
    ['referencia'],
    ['funcionarioId'],
    ['valorCentavos'],
  ),
  adiantamentos_fechados: doServidor('adiantamentos_fechados', ['competencia']),
  adiantamentos_fechados_linhas: linhasDe('adiantamentos_fechados_linhas', ['linha.centavos', 'competencia']),
  folhas_complementares: doServidor('folhas_complementares', ['competencia'], ['fechamentoId'], ['pagamentoEm']),
  folhas_complementares_linhas: {
    ...linhasDe('folhas_complementares_linhas', ['pagamentoEm'], ['linha.liquidoCentavos', 'competencia']),
    // O imposto do mês procura-as por este dia, que as mais antigas não traziam.
    herda: [{ campo: 'pagamentoEm', de: 'folhas_complementares', por: 'registroId', valor: 'pagamentoEm' }],
  },
  recados_do_mes_fechado: {
    ...leituraDe('recados_do_mes_fechado'),
    escreve: dispensaDiferenca,
    soServidor: ['ultimaMudancaEm', 'daRevisao'],
    indices: [['competencia'], ['funcionarioId']],
  },
  // Quando se pediu ao servidor que refizesse cada um.
  meses_pagos_a_rever: { le: () => false, escreve: () => false },
  // As que vinham na última versão do sistema.
  '/tabelas_da_lei_embutidas': { le: () => false, escreve: () => false },
  folha_liberacoes: {
    ...leituraDe('folha_liberacoes'),
    escreve: cuidaDaFolha,
    // Evaluated at each write, so the time is that of the signature, as an ISO text in UTC.
    assina: quem => ({ liberadoPor: quem.nome, liberadoEm: new Date().toISOString() }),
    indices: [['competencia']],
  },
  folha_pedidos: {
    ...leituraDe('folha_pedidos'),
    escreve: escreveLote,
    assina: assinaOsCampos({ preparadoPor: 'nome', lancadoPor: 'nome' }),
    herda: (['pagaDesde', 'pagamentoEm', 'pagaAte'] as const).map(campo => ({
      campo,
      de: 'folhas_fechadas',
      por: CAMPO_ID,
      valor: campo,
    })),
    indices: [['competencia'], ['estado']],
  },
  contracheques: {
    ...leituraDe('contracheques'),
    escreve: gravaContracheque,
    assina: assinaOsCampos({ publicadoPor: 'nome' }),
    indices: [['competencia'], ['funcionarioId', 'competencia']],
  },
  contracheques_importados: doServidor('contracheques_importados', ['competencia'], ['funcionarioId']),
  contracheques_importacoes: doServidor('contracheques_importacoes', ['importadoEm']),
  portal_marcas: { ...leituraDe('portal_marcas'), ocultos: ocultosDaMarca, escreve: fechaAFolha },
}

/**
 * Only a cast, with no check of the content; a missing document or field gives undefined, and
 * mantemOsMesesPassados has to cope with it.
 */
const diasDe = (dp: MudancaDeDocumento['antes']) => dp?.diasDePagamento as DiasDePagamento | undefined

export const config: RegrasDeConfig = {
  contracheques: { le: quem => leColecaoInteira('config', quem), escreve: gravaConfigDeContracheques },
  // A tolerância, os feriados e o intervalo do rastreio valem também no relógio e no celular de cada um.
  dp: { le: quem => leColecaoInteira('config', quem), escreve: quem => atorPode(quem, 'dpParametros') },
  'dp.diasDePagamento': {
    // The right is checked first, so whoever lacks dpParametros gets a plain refusal and not the
    // message about past months.
    escreve: (quem, { antes, depois }) => {
      if (!atorPode(quem, 'dpParametros')) return false
      // The first seven characters of the day give the month: 2026-07-10 becomes 2026-07. When the
      // past months are kept the argument is false, and the text is passed only when they changed.
      recusarSe(
        !mantemOsMesesPassados(diasDe(antes), diasDe(depois), hoje().slice(0, 7)) &&
          'Os dias de pagamento dos meses que já passaram não mudam.',
      )
      return true
    },
  },
}
