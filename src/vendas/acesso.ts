/*
 * Says who reads and who writes each collection of the sales area. The small functions at the top
 * join the person's role, the general permission to change and the shape of the change, and the
 * tables use them as rules. In `acesso`, each entry starts from `leituraDe` or `doServidor` and
 * adds its own writing rule, indexes and signed fields. A change is judged by its `antes` and
 * `depois`: without the first it is a creation, without the second a deletion.
 */
import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { naoApaga, soCresce } from '@nuvem/comum/mudanca'
import { type Ator, atorPode, atorPodeMudar, doServidor, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { DINHEIRO } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { ehImagemDoEstudio } from './apresentacao/imagens'
import { LEMBRADOS_DA_REGRA } from './comissoes/regraEfetiva'
import { CAMPOS_DA_LISTA, escreveProposta, SO_DO_SERVIDOR_NA_PROPOSTA } from './propostas/regrasDeGravacao'

const vende = (quem: Ator): boolean => temPapel(quem, ...DINHEIRO)

/**
 * The role alone is not enough: the person must also be allowed to make this very change.
 */
const deQuemVende = (quem: Ator, mudanca: MudancaDeDocumento): boolean => vende(quem) && atorPodeMudar(quem, mudanca)

/**
 * On an edit, the events and activities of a lead may only grow. Creating and deleting pass here,
 * since there are no two versions to compare; `escreveLead` still asks for the other permissions.
 */
const contaAHistoria = (mudanca: MudancaDeDocumento): boolean =>
  !mudanca.antes || !mudanca.depois || (soCresce(mudanca, 'eventos') && soCresce(mudanca, 'atividades'))

/**
 * Does not ask for `vende`: whoever reads all the leads and may make the change can write them, as
 * long as the history is kept.
 */
const escreveLead = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  leColecaoInteira('oportunidades', quem) && atorPodeMudar(quem, mudanca) && contaAHistoria(mudanca)

/**
 * `comercial` gives only reading here, while `dp.comercial` also has a writing rule, which asks
 * for the permission to edit on top of the role.
 */
export const config: RegrasDeConfig = {
  comercial: { le: vende },
  // As margens e os custos com que se faz o preço.
  'dp.comercial': { le: vende, escreve: quem => vende(quem) && atorPode(quem, 'editar') },
}

/**
 * The spread comes first in each entry, so a key written after it replaces one of the same name.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  oportunidades: { ...leituraDe('oportunidades'), escreve: escreveLead, indices: [['etapa']] },
  planilhas_custo: { ...leituraDe('planilhas_custo'), escreve: deQuemVende },

  propostas: {
    ...leituraDe('propostas'),
    escreve: escreveProposta,
    soServidor: SO_DO_SERVIDOR_NA_PROPOSTA,
    indices: [['oportunidadeId'], ['clienteId']],
  },
  // A lista e o funil não levam o papel, a apresentação nem os textos de cada uma.
  propostas_em_lista: {
    ...doServidor('propostas_em_lista'),
    copiaDe: { colecao: 'propostas', campos: CAMPOS_DA_LISTA },
    indices: [['oportunidadeId'], ['clienteId']],
  },
  propostas_leituras: { ...doServidor('propostas_leituras'), indices: [['propostaId']] },
  propostas_textos: {
    ...leituraDe('propostas_textos'),
    escreve: deQuemVende,
    assina: assinaOsCampos({ atualizadoPor: 'nome' }),
  },
  propostas_textos_historico: {
    ...leituraDe('propostas_textos_historico'),
    // The history only takes new entries, each in the name of whoever writes it: with an `antes`,
    // both an edit and a deletion are refused.
    escreve: (quem, mudanca) =>
      !mudanca.antes && mudanca.depois?.porUid === quem.uid && leColecaoInteira('propostas_textos_historico', quem),
    assina: assinaOsCampos({ porNome: 'nome', porEmail: 'email' }),
  },
  propostas_apresentacoes: {
    ...leituraDe('propostas_apresentacoes'),
    escreve: deQuemVende,
    assina: assinaOsCampos({ atualizadoPor: 'nome', porUid: 'uid' }),
  },
  apresentacoes_imagens: {
    ...leituraDe('apresentacoes_imagens'),
    // An image can be added but not changed or deleted by this rule, and its content is checked
    // before the person is.
    escreve: (quem, mudanca) =>
      !mudanca.antes && ehImagemDoEstudio(mudanca.depois?.dataUrl) && deQuemVende(quem, mudanca),
  },
  comissoes_regras: {
    ...leituraDe('comissoes_regras'),
    // As comissões de antes contam-se por ela: a que já não vale desliga-se.
    escreve: (quem, mudanca) => naoApaga(mudanca) && deQuemVende(quem, mudanca),
    lembra: LEMBRADOS_DA_REGRA,
  },
  indicadores_operacao: { ...doServidor('indicadores_operacao'), indices: [['competencia']] },
}
