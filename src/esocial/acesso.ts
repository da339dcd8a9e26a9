/*
 * Sets the access rules of the eSocial and Reinf collections. Most entries are what doServidor
 * returns for a collection name and some lists of fields. Three depart from that: the tables add
 * what is remembered by month, the totals narrow the rows by reader, and esocial_ensaio is closed
 * to both reading and writing.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import { acompanhaOEsocial } from '@/cadastro/esocial/direitos'
import { type Ator, doServidor } from '@/sessao/permissoes/ator'

/**
 * Kept in a constant because the entry below spreads it and also calls its linhas. The new linhas
 * must come after the spread to take effect, and it adds to the base filters instead of replacing
 * them.
 */
const totalizadores = doServidor('esocial_totalizadores', ['empresaId', 'competencia'], ['eventoId'])
/**
 * Added for a reader for whom acompanhaOEsocial is false: a total with code S-5011 passes, one
 * with S-5001 does not.
 */
const SO_OS_DA_EMPRESA: Filtro = ['codigo', 'in', ['S-5011', 'S-5012', 'S-5013']]

export const acesso: TabelaDeAcesso<Ator> = {
  esocial_config: doServidor('esocial_config'),
  esocial_tabelas: {
    ...doServidor('esocial_tabelas', ['empresaId']),
    lembra: {
      porMes: {
        iniValid: null,
        fimValid: null,
        'dados.natRubr': null,
        'dados.tpRubr': null,
        'dados.codIncCP': null,
        'dados.codIncIRRF': null,
        'dados.codIncFGTS': null,
      },
      soComData: true,
    },
  },
  esocial_eventos: doServidor(
    'esocial_eventos',
    ['chave'],
    ['referencia.funcionarioId'],
    ['situacao'],
    ['competencia'],
    ['criadoEm'],
    ['loteId'],
    ['dependeDe[]'],
    ['empresaId', 'codigo'],
    ['empresaId', 'criadoEm'],
    ['empresaId', 'situacao'],
    ['empresaId', 'competencia'],
  ),
  esocial_por_gerar: doServidor('esocial_por_gerar', ['funcionarioId'], ['empresaId', 'codigo']),
  esocial_lotes: doServidor('esocial_lotes', ['situacao'], ['criadoEm'], ['empresaId', 'situacao']),
  esocial_competencias: doServidor('esocial_competencias', ['competencia']),
  esocial_totalizadores: {
    ...totalizadores,
    // Quem paga as guias vê os totais da empresa, e não os de cada trabalhador.
    linhas: quem => [...totalizadores.linhas(quem), ...(acompanhaOEsocial(quem) ? [] : [SO_OS_DA_EMPRESA])],
  },
  esocial_transferencias: doServidor('esocial_transferencias', ['funcionarioId'], ['dtTransf']),
  esocial_trilha: doServidor('esocial_trilha', ['empresaId', 'em']),
  esocial_baixas: doServidor('esocial_baixas'),
  esocial_baixa_pessoas: doServidor('esocial_baixa_pessoas', ['empresaId']),
  esocial_baixa_eventos: doServidor('esocial_baixa_eventos', ['empresaId', 'cpf'], ['empresaId', 'situacao']),
  esocial_ensaio: { le: () => false, escreve: () => false, indices: [['cpf'], ['empresaId', 'perApur']] },
  reinf_config: doServidor('reinf_config'),
  reinf_eventos: doServidor(
    'reinf_eventos',
    ['empresaId', 'perApur'],
    ['empresaId', 'situacao'],
    ['proximaVezEm'],
    ['tipo'],
  ),
}
