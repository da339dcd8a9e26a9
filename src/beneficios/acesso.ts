/*
 * Declares who may read the benefits collections, with their indexes, and who may read or write
 * the dp settings. The collections start from doServidor, and doPedido widens the reading of those
 * about orders. In the settings, each escreve first demands the right to change parameters and
 * then, by setting, looks at the change itself. doEscritorio and porEmpresa are halves of a rule,
 * for reading and for writing, and are spread together where a setting needs both.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { type Ator, atorPode, doServidor, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { type ColecaoConhecida, leColecao } from '@/sessao/permissoes/dados'
import { mudaSoPorVersao } from './convencoes/regraDeGravacao'
import {
  autorDoModoDaFalta,
  empresasMudadas,
  mantemAsPoliticasAtivas,
  mantemTodos,
  respeitaOsAcordosDosOutros,
} from './parametros/regrasDeGravacao'
import { leParametrosDoEscritorio } from './pedidos/quemPode'

/** Quem recebeu o direito de aprovar precisa ler o que aprova, seja qual for o papel. */
const doPedido = (colecao: ColecaoConhecida, ...indices: string[][]) => ({
  ...doServidor(colecao, ...indices),
  // Must stay after the spread, to replace any le that comes from doServidor.
  le: (quem: Ator) => leColecao(colecao, quem) || atorPode(quem, 'beneficiosAprovarPedido'),
})

export const acesso: TabelaDeAcesso<Ator> = {
  beneficios_pedidos: doPedido(
    'beneficios_pedidos',
    ['competencia'],
    ['empresaId', 'competencia'],
    ['beneficio', 'empresaId'],
    ['pessoasIds[]'],
    ['estado'],
  ),
  beneficios_pedidos_linhas: doPedido('beneficios_pedidos_linhas'),
  beneficios_pedidos_blocos: doPedido('beneficios_pedidos_blocos', ['pedidoId'], ['pessoasIds[]']),
  beneficios_pedidos_contas: doPedido('beneficios_pedidos_contas', ['pedidoId'], ['pessoasIds[]']),
  beneficios_envios: doServidor('beneficios_envios'),
  beneficios_api: doServidor('beneficios_api'),
  beneficios_apuracoes: doServidor('beneficios_apuracoes', ['competencia'], ['empresaId', 'competencia']),
  beneficios_apuracoes_lotes: doServidor('beneficios_apuracoes_lotes', ['versaoId']),
  beneficios_extratos: doServidor('beneficios_extratos', ['funcionarioId']),
}

const mudaOsParametros = (quem: Ator): boolean => atorPode(quem, 'dpParametros')

const doEscritorio = { le: leParametrosDoEscritorio }

/**
 * campo names the setting's own map of companies, which empresasMudadas uses to list those the
 * change touches.
 */
const porEmpresa = (campo: string): RegrasDeConfig[string] => ({
  escreve(quem, mudanca) {
    const permitidas = quem.permissoes?.empresasPermitidas
    // A missing or empty list means no limit by company. With "a" and "b" allowed, a change that
    // touches "a" and "c" is refused whole, while one that touches no company passes.
    return (
      mudaOsParametros(quem) &&
      (!permitidas?.length || empresasMudadas(mudanca, campo).every(id => permitidas.includes(id)))
    )
  },
})

export const config: RegrasDeConfig = {
  'dp.perfis': {
    // An Admin is exempt from mantemTodos here; in tarifasVT nobody is.
    escreve: (quem, mudanca) => mudaOsParametros(quem) && (temPapel(quem, 'Admin') || mantemTodos(mudanca, 'perfis')),
  },
  'dp.tarifasVT': { escreve: (quem, mudanca) => mudaOsParametros(quem) && mantemTodos(mudanca, 'tarifasVT') },
  'dp.politicasBeneficio': {
    escreve: (quem, mudanca) => {
      // Those without the right get a plain refusal, before the explanation below comes into play.
      if (!mudaOsParametros(quem) || !respeitaOsAcordosDosOutros(quem, mudanca)) return false
      // Receives false when both version rules hold, and otherwise the text to show. It has to
      // interrupt in that case, because the next step accepts the change.
      recusarSe(
        !(mantemAsPoliticasAtivas(mudanca) && mudaSoPorVersao(mudanca)) &&
          'Uma política que já vale só muda por uma versão nova, e a nova precisa estar completa. Abra-a de novo: outra pessoa pode tê-la mudado.',
      )
      return true
    },
  },
  'dp.politicasBeneficio.procedencia': doEscritorio,
  'dp.politicasBeneficio.historico': doEscritorio,
  'dp.operadorasPorEmpresa': { ...doEscritorio, ...porEmpresa('operadorasPorEmpresa') },
  'dp.apb': doEscritorio,
  'dp.patPorEmpresa': porEmpresa('patPorEmpresa'),
  'dp.tetoVtProporcionalPorEmpresa': porEmpresa('tetoVtProporcionalPorEmpresa'),
  'dp.beneficioFaltaDoPonto': {
    // The author written in the change must be whoever is saving it, so nobody records the choice
    // under another user's id.
    escreve: (quem, mudanca) => mudaOsParametros(quem) && autorDoModoDaFalta(mudanca) === quem.uid,
  },
}
