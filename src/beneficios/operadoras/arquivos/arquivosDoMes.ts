/*
 * Generates the files for a month, grouping people by company and, for transport, by card. Each
 * person is first split into parts, one for each card, and the parts are then grouped, sorted by
 * name and handed to arquivoDoGrupo with the layout that applies. Results are joined so that
 * files, blocks and people left out come back as three flat lists. A person may therefore appear
 * in several files, each time with that card's share.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Beneficio } from '../../compraDeBeneficio'
import { valemTodosOMesmo } from '../../pedidos/valorDaLinha'
import { diaDaCompetencia, nomeDoSistema } from '../../transporte/cartoes'
import { dividirVtPorCartao } from '../../transporte/vtPorCartao'
import { itensDeValeTransporte } from '../itensDeValeTransporte'
import { layoutDoPedido } from '../operadoras'
import { arquivoDoGrupo } from './arquivoDoGrupo'
import type { AjustesDosArquivos, ArquivosDoMes, ForaDoArquivo, PessoaDoArquivo } from './tipos'

export const ajustesDosArquivos = (
  config: ParametrosDoDp,
  empresas: AjustesDosArquivos['empresas'],
): AjustesDosArquivos => ({
  empresas,
  porEmpresa: config.operadorasPorEmpresa,
  legado: config.apb,
  tabela: config.tarifasVT,
  integracoes: config.integracoesVT,
  taxas: config.taxasDasOperadorasVT,
})

export interface PedidoDosArquivos extends AjustesDosArquivos {
  beneficio: Beneficio
  /** Sem ele, o de cada cartão no transporte, e o genérico nos outros vales. */
  layoutId?: string | null
  /** Só o arquivo deste cartão. */
  sistema?: string | null
  pessoas: readonly PessoaDoArquivo[]
  competencia: Mes
  agora: Date
}

/**
 * One person's share on one card; `sistema` is null for benefits that are not transport.
 */
type Parte = PessoaDoArquivo & { sistema: string | null; nota?: string }

function partesDasPessoas(pedido: PedidoDosArquivos, baseLegal: BaseParaCalculo) {
  const { competencia, tabela = [], integracoes = [] } = pedido
  const semCartao: ForaDoArquivo[] = []
  const partes = pedido.pessoas
    .filter(({ carregarCentavos }) => carregarCentavos > 0)
    .flatMap((pessoa): Parte[] => {
      if (pedido.beneficio !== 'VT') return [{ ...pessoa, sistema: null }]
      const { partes, fora } = dividirVtPorCartao(pessoa, { competencia, tabela, integracoes }, baseLegal)
      const { id: pessoaId, nome, empresaId } = pessoa.func
      if (fora) semCartao.push({ pessoaId, nome, empresaId: empresaId ?? '', sistema: null, ...fora })
      // The part is spread last so its values replace the whole person's: of Ana's 2000 a day, the
      // Jaé part keeps 940.
      return partes.map(parte => ({ ...pessoa, ...parte }))
    })
  // When a single card is asked for, people who could not be divided are not reported, since they
  // belong to no particular card.
  return pedido.sistema
    ? { partes: partes.filter(({ sistema }) => sistema === pedido.sistema), semCartao: [] }
    : { partes, semCartao }
}

/** Um arquivo por empresa e, no transporte, por cartão. */
export function arquivosDoMes(pedido: PedidoDosArquivos, baseLegal: BaseParaCalculo): ArquivosDoMes {
  const { beneficio, competencia, agora, tabela = [], integracoes = [] } = pedido
  const { partes, semCartao } = partesDasPessoas(pedido, baseLegal)
  const tarifas = { tabela, integracoes, dia: diaDaCompetencia(competencia) }
  // Called back by the group's generator to turn one part into items; `sistemasDoItem` is passed
  // on with the part.
  function itensDe(pessoa: PessoaDoArquivo) {
    const { func, sistemasDoItem: sistemas, valorDiaCentavos, dias, carregarCentavos } = pessoa
    // O vale pago por mês não se multiplica pelos dias: é uma unidade só.
    const carga = valemTodosOMesmo(pessoa)
      ? { valorDiaCentavos, dias }
      : { valorDiaCentavos: carregarCentavos, dias: 1 }
    return itensDeValeTransporte(
      { ...carga, ...tarifas, trechos: func.valeTransporte?.trechos, pessoa: func, sistemas },
      baseLegal,
    )
  }
  // The key joins company and card, such as "e/jae", or "e/null" outside transport. Parts without
  // a company share a group of their own.
  const saidas = [...agruparPor(partes, ({ func, sistema }) => `${func.empresaId ?? ''}/${sistema}`).values()]
    .map(pessoas => {
      // A group exists only because a part created it, so the first element is there and speaks
      // for the rest: company and card are the same throughout.
      const { func, sistema } = pessoas[0]!
      const empresaId = func.empresaId ?? ''
      const empresaNome = pedido.empresas.find(({ id }) => id === empresaId)?.nome ?? 'Sem empresa'
      return { pessoas, empresaId, empresaNome, sistema, sistemaNome: sistema && nomeDoSistema(sistema) }
    })
    .sort((a, b) => compararTexto(a.empresaNome, b.empresaNome) || compararTexto(a.sistemaNome, b.sistemaNome))
    .map(({ pessoas, ...grupo }) => {
      const { sistema } = grupo
      // An explicit layout applies to all groups; otherwise it is chosen card by card.
      const layoutId = pedido.layoutId ?? layoutDoPedido({ beneficio, operadora: sistema ?? '' })
      const notas = pessoas.flatMap(({ nota }) => nota ?? [])
      return arquivoDoGrupo(
        layoutId,
        grupo,
        { pessoas, competencia, agora, beneficio, sistema, itensDe },
        pedido,
        notas,
      )
    })
  // People who never reached a group come first, then those refused inside one.
  return {
    arquivos: saidas.flatMap(({ arquivos }) => arquivos),
    bloqueios: saidas.flatMap(({ bloqueios }) => bloqueios),
    fora: [...semCartao, ...saidas.flatMap(({ fora }) => fora)],
  }
}
