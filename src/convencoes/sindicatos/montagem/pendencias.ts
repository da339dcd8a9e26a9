/*
 * Gathers what still needs a person's decision, as sentences ready to show. The staff is
 * classified once, and those rows feed the checks on agreements, missing decisions, unions and
 * roles, while the check on versions reads the instruments and policies directly. Nothing is
 * stored: each call derives the list again from the registries it receives. The order in which the
 * checks are joined is the order of the list.
 */
import { politicasAplicaveis } from '@/beneficios/politica/escolha'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { formatarCnpj } from '@/data/texto/documento'
import { divergenciasDeCategoria, explicarCategoriaDoCargo, nomesDasFuncoes } from '../../cargos/explicarCategoria'
import { versaoVigente } from '../../instrumentos'
import type { LinhaDoEnquadramento } from '../../regua/enquadramentoPorPessoa'
import { CNPJ_DO_MINISTERIO_DO_TRABALHO, cnpjInteiro } from '../../regua/enquadrarPessoa'
import { ficouComOsPisosDeAntes } from '../../regua/pisosDeAntes'
import type { Cadastros } from '../cadastros'
import { enquadrarOQuadro, VEREDITOS } from '../pessoas/linhasDasPessoas'

export interface Pendencia {
  assunto: string
  texto: string
  /** Quantas pessoas ela alcança, quando se contam. */
  pessoas?: number
}

type Linhas = readonly LinhaDoEnquadramento[]

/**
 * Equal sentences become one pendência and their number becomes `pessoas`: three people with the
 * same text give one row with 3. Any detail put in the text therefore splits the count.
 */
const contadas = (assunto: string, textos: readonly string[]): Pendencia[] =>
  [...agruparPor(textos, texto => texto)].map(([texto, iguais]) => ({ assunto, texto, pessoas: iguais.length }))

const conflitos = (linhas: Linhas) =>
  contadas(
    'Acordos em conflito',
    linhas
      .flatMap(({ variosAcordos }) => variosAcordos?.conflitos ?? [])
      .map(
        ({ tema, nomes }) =>
          `${tema}: ${nomes.join(' e ')} tratam do mesmo tema, e a régua não escolhe. Deixe o tema num acordo só, ou separe-os pela abrangência.`,
      ),
  )

/**
 * Takes the last reason recorded in `porque`. The post is named just for 'ambigua', so those
 * people are counted post by post, while for the other motives people with the same reason stay
 * together.
 */
function oQueFalta({ r, postoNome }: LinhaDoEnquadramento): string {
  const onde = r.motivo === 'ambigua' && postoNome ? ` "${postoNome}" (na aba Pessoas, abra alguém dele)` : ''
  return `${comInicialMaiuscula(r.porque.at(-1) ?? '')}${onde}.`
}

/**
 * The order of this list sets the order on screen, and a motive left out of it produces no
 * pendência.
 */
const semDecisao = (linhas: Linhas) =>
  (['ambigua', 'vencida', 'sem-instrumento', 'sem-categoria'] as const).flatMap(motivo =>
    contadas(VEREDITOS[motivo].rotulo, linhas.filter(({ r }) => r.motivo === motivo).map(oQueFalta)),
  )

function dosSindicatos({ regua }: Cadastros, linhas: Linhas): Pendencia[] {
  // The ministry's CNPJ counts as known although no registered union needs to have it; otherwise
  // everyone who carries it would be reported as lacking a union.
  const conhecidos = new Set([CNPJ_DO_MINISTERIO_DO_TRABALHO, ...regua.sindicatos.map(({ cnpj }) => cnpj)])
  const semCadastro = linhas.flatMap(({ cnpjHoje }) =>
    cnpjHoje && !conhecidos.has(cnpjHoje)
      ? `O eSocial leva hoje o CNPJ ${formatarCnpj(cnpjHoje)}, que não é de nenhum sindicato cadastrado.`
      : [],
  )
  return [
    ...regua.sindicatos
      .filter(({ tipo, cnpj }) => tipo === 'laboral' && !cnpjInteiro(cnpj))
      .map(({ nome }) => ({
        assunto: 'Sindicato sem CNPJ',
        texto: `Informe o CNPJ de "${nome}" na aba Sindicatos: é ele que vai ao eSocial.`,
      })),
    ...contadas('CNPJ sem sindicato', semCadastro),
  ]
}

const dasVersoes = ({ regua, config, convencoes, hoje }: Cadastros): Pendencia[] => [
  ...regua.instrumentos.flatMap(instrumento => {
    // Just the version in force today is examined for old salaries; an instrument with none in
    // force is skipped here and can still appear below through its drafts.
    const versao = versaoVigente(instrumento, hoje)
    return versao && ficouComOsPisosDeAntes(instrumento, versao, convencoes)
      ? {
          assunto: 'Salários de antes',
          texto: `${instrumento.nome}: a versão de ${diaBr(versao.vigenteDe)} ainda não traz salários novos. Ponha nela o reajuste (0, se não houve) ou a tabela nova.`,
        }
      : []
  }),
  ...regua.instrumentos.flatMap(({ nome, apagada, versoes = [] }) =>
    versoes
      .filter(({ situacao }) => situacao === 'rascunho' && !apagada)
      .map(({ vigenteDe }) => ({
        assunto: 'Versão em rascunho',
        texto: `${nome}: confira o fim da vigência e as cláusulas da versão de ${diaBr(vigenteDe)}, e ative-a.`,
      })),
  ),
  ...politicasAplicaveis(config.politicasBeneficio).recusadas.map(texto => ({
    assunto: 'Convenção do benefício',
    texto,
  })),
]

function dasFuncoes({ config }: Cadastros, linhas: Linhas): Pendencia[] {
  // The empty `cargos` keeps the configured roles out, so the names come from the people's rows
  // and a role nobody holds raises no question.
  const emUso = nomesDasFuncoes(
    { cargos: [] },
    linhas.map(({ cargo }) => cargo),
  )
  return [
    ...divergenciasDeCategoria(config, emUso).map(({ cargo, funcao, resposta }) => ({
      assunto: 'Categorias divergentes',
      texto: `${cargo}: a função diz ${funcao}, e o vale de hoje segue ${resposta}. Acerte na aba Funções.`,
    })),
    ...emUso.flatMap(cargo => {
      // A category guessed from the name is reported here, and categoriasRespondidas in the
      // assembly plan leaves it out, so it stays pending until someone confirms it.
      const { origem, nome } = explicarCategoriaDoCargo(config, cargo)
      return origem === 'palpite'
        ? { assunto: 'Categoria a confirmar', texto: `${cargo}: pelo nome parece ${nome}. Confirme na aba Funções.` }
        : []
    }),
  ]
}

/** O que ninguém decidiu ainda. Sai dos cadastros como estão: resolvido o ponto, ele some. */
export function pendenciasDoCadastro(cadastros: Cadastros): Pendencia[] {
  // One classification serves all the checks that need people, so their counts refer to the same
  // staff.
  const linhas = enquadrarOQuadro(cadastros)
  return [
    ...conflitos(linhas),
    ...semDecisao(linhas),
    ...dosSindicatos(cadastros, linhas),
    ...dasVersoes(cadastros),
    ...dasFuncoes(cadastros, linhas),
  ]
}
