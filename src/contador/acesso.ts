/*
 * Decides who reads, lists and writes the accountant's collections and the receipt files. Reading
 * splits on `ehContador`: an accountant must be admitted and gets filtered rows, by default those
 * of the companies in the vínculo, while other people follow `leituraDe`. Writing from the client
 * is refused by `ninguem`, except for marking an obligation and for saved views, where the rule
 * examines the change itself. The helpers at the top are combined into the `acesso` table, and
 * `arquivos` sets the rules of the receipts folder.
 */
import type { RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type RegrasDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { soMudou, temAHoraDeAgora } from '@nuvem/comum/mudanca'
import { type DadosCrus, ehMapa } from '@nuvem/comum/valores'
import { type Ator, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { camposSoDe, type TabelaDeLeitores } from '@/sessao/permissoes/leitores'
import { registroDoArquivo } from '@/sessao/permissoes/registroDoArquivo'
import { ehAdminDoAmbiente, ehContador, ehContadorAdmitido } from './direitos'
import { LEITORES_DA_CONFIG, LEITORES_DA_OBRIGACAO } from './leitores'
import { CONFIG_GERAL } from './tipos'
import { MINIMO_DO_MOTIVO } from './valores/lote'

type Regra = RegraDaColecao<Ator>

const ninguem = () => false

/** Para o contador, lista vazia e registro sem empresa querem dizer nada, e não tudo. */
const dasSuasEmpresas = ({ vinculo }: Ator): Filtro[] => [['empresaId', 'in', [...(vinculo?.empresas ?? [])]]]

/** A equipe lê como diz a tabela dos papéis; o contador, só estas linhas. Quem grava é o servidor. */
function comOContador(colecao: ColecaoConhecida, linhas = dasSuasEmpresas): Regra {
  const daEquipe = leituraDe(colecao)
  return {
    // An accountant never falls back to the team's table: one who is not admitted is refused here,
    // whatever `daEquipe` would answer.
    le: quem => (ehContador(quem) ? ehContadorAdmitido(quem) : daEquipe.le(quem)),
    linhas: quem => (ehContador(quem) ? linhas(quem) : daEquipe.linhas(quem)),
    escreve: ninguem,
  }
}

/**
 * The fields to hide are worked out once, when the table is built; the returned function only
 * picks between that list, for an accountant, and an empty one, for other readers.
 */
function escondeDoContador(leitores: TabelaDeLeitores<'contador' | 'casa'>) {
  const daCasa = camposSoDe('casa', leitores)
  return (quem: Ator) => (ehContador(quem) ? daCasa : [])
}

/**
 * Blankness is judged on the trimmed text but the maximum on the raw one, so surrounding spaces
 * count towards the limit.
 */
const textoAte = (valor: unknown, maximo: number): boolean =>
  typeof valor === 'string' && valor.trim() !== '' && valor.length <= maximo

const CAMPOS_DA_MARCACAO = ['situacao', 'situacaoMotivo', 'situacaoPorUid', 'situacaoEm']
const MARCACOES: readonly unknown[] = ['a_fazer', 'feita', 'nao_se_aplica']

/**
 * Lets an admitted accountant change the four marking fields and nothing else. "nao_se_aplica"
 * needs a reason of at most 500 characters that, once trimmed, reaches MINIMO_DO_MOTIVO; the other
 * two marks must come without a reason. The mark has to carry the caller's own uid and the current
 * time. On a deletion `depois` is missing, so `situacao` is undefined, fits no entry of MARCACOES
 * and is refused.
 */
const marcaAObrigacao: Regra['escreve'] = (quem, mudanca) => {
  const { situacao, situacaoMotivo, situacaoPorUid } = mudanca.depois ?? {}
  if (!ehContadorAdmitido(quem) || !soMudou(mudanca, CAMPOS_DA_MARCACAO)) return false
  // Comes after the admission and field checks, so that a caller who fails those gets a plain
  // refusal and not this explanation.
  recusarSe(mudanca.antes?.situacao === 'substituida' && 'Esta obrigação foi substituída por outra: marque a nova.')
  return (
    MARCACOES.includes(situacao) &&
    (situacao === 'nao_se_aplica'
      ? textoAte(situacaoMotivo, 500) && String(situacaoMotivo).trim().length >= MINIMO_DO_MOTIVO
      : !situacaoMotivo) &&
    situacaoPorUid === quem.uid &&
    temAHoraDeAgora(mudanca, 'situacaoEm')
  )
}

const PARA_TODOS = 'todos'
/**
 * Measured in characters of the whole view once serialized, on top of the limits on the name and
 * on the number of filters.
 */
const MAIOR_VISAO = 8_000

const ehVisao = (visao: DadosCrus): boolean =>
  textoAte(visao.nome, 80) &&
  ehMapa(visao.filtros) &&
  Object.keys(visao.filtros).length <= 20 &&
  JSON.stringify(visao).length <= MAIOR_VISAO

export const acesso: TabelaDeAcesso<Ator> = {
  contabil_vinculos: { ...leituraDe('contabil_vinculos'), escreve: ninguem },
  contabil_acessos: { ...leituraDe('contabil_acessos'), escreve: ninguem, indices: [['em'], ['uid', 'tipo']] },
  contabil_trilha: {
    ...comOContador('contabil_trilha', quem => [...dasSuasEmpresas(quem), ['publico', '==', true]]),
    indices: [['em'], ['empresaId', 'em']],
  },
  contabil_config: {
    ...comOContador('contabil_config', () => [[CAMPO_ID, '==', CONFIG_GERAL]]),
    ocultos: escondeDoContador(LEITORES_DA_CONFIG),
  },
  contabil_valores: { ...comOContador('contabil_valores'), indices: [['empresaId'], ['chave']] },
  contabil_atualizacoes: { ...comOContador('contabil_atualizacoes'), indices: [['empresaId'], ['publicacaoId']] },
  contabil_lotes: {
    ...comOContador('contabil_lotes'),
    indices: [['empresaId', 'atualizadoEm'], ['empresaId'], ['situacao']],
  },
  'contabil_lotes/*/itens': comOContador('contabil_lotes'),
  contabil_divergencias: {
    ...comOContador('contabil_divergencias'),
    indices: [['empresaId', 'criadaEm'], ['empresaId']],
  },
  contabil_fechamentos: { ...comOContador('contabil_fechamentos'), indices: [['empresaId']] },
  contabil_exportacoes: {
    ...comOContador('contabil_exportacoes'),
    indices: [
      ['empresaId', 'numero'],
      ['empresaId', 'competencia', 'numero'],
    ],
  },
  contabil_solicitacoes: {
    ...comOContador('contabil_solicitacoes'),
    indices: [['criadaEm'], ['empresaId', 'criadaEm'], ['pedidoPorUid', 'criadaEm']],
  },
  contabil_agenda: {
    ...comOContador('contabil_agenda'),
    ocultos: escondeDoContador(LEITORES_DA_OBRIGACAO),
    escreve: marcaAObrigacao,
    indices: [['empresaId']],
  },
  contabil_visoes: {
    le: ehContadorAdmitido,
    // "As minhas ou as compartilhadas" num filtro só.
    linhas: ({ uid }) => [['visivelPara', 'in', [uid, PARA_TODOS]]],
    // Derives the one field that the filter in `linhas` searches. Only a strict `true` shares the
    // view; any other value leaves it under the reader's uid.
    assina: ({ uid }, { compartilhada }) => ({ visivelPara: compartilhada === true ? PARA_TODOS : uid }),
    // Both sides of the change must belong to the caller: looking at `depois` alone would let
    // someone take over another person's view by writing their own uid in it. A creation has no
    // `antes` and a deletion no `depois`, so a missing side passes, and `ehVisao` is skipped on
    // deletion.
    escreve: (quem, { antes, depois }) =>
      ehContadorAdmitido(quem) &&
      [antes, depois].every(visao => !visao || visao.donoUid === quem.uid) &&
      (!depois || ehVisao(depois)),
  },
}

export const arquivos: RegrasDeArquivos<Ator> = {
  'contabil/comprovantes': {
    le: quem => temPapel(quem, 'Admin'),
    escreve: ehAdminDoAmbiente,
    exige: registroDoArquivo({ colecao: 'contabil_agenda', parte: 4 }),
    citadosEm: ['contabil_agenda'],
    especies: ['pdf', 'imagem'],
    maximo: 10 * UM_MEGA,
    protegida: true,
  },
}
