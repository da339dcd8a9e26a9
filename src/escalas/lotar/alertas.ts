/*
 * Turns the lines of the list of escalas into the alerts to be shown about escalas, people and
 * postos. alertasDasEscalas groups the current lotações by posto, compares them with the contract
 * and with the next days, and passes each part to a small builder, which answers with alerts or
 * with false when it has nothing to say. The false answers are removed at the end, and the order
 * of the builders is the order of the alerts. Actions are plain data: what they do is up to
 * whoever receives them.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { type CargosDiferentes, type PessoaDaEquipe, quantidadeComAEquipe } from '../agenda/efetivo'
import { type LacunaDoPosto, lacunasDosPostos } from '../agenda/lacunasDosPostos'
import { diasSeguidos } from '../agenda/quadro'
import { tipoDeDistribuicao } from '../jornada/escala'
import type { Lotacao, Posto } from '../tipos'
import type { Expedientes } from '../valendo/expedientes'
import { comOsFeriados } from '../valendo/lotacoesValendo'
import type { Cadastros } from './cadastros'
import { coberturaNosDias, diasDeDuplaJunta, turmasDo12x36 } from './distribuir'
import { type LinhaDeEscala, type Pendencia, pessoasDasLinhas } from './listaDeEscalas'

/**
 * Alerta.grupo takes its type from this list, so a new group has to be added here before a builder
 * can use it.
 */
export const GRUPOS_DE_ALERTAS = ['Escalas', 'Pessoas', 'Postos'] as const
/**
 * The grid of a posto shows this same number of days, so the totals of an alert can be checked
 * against its columns. Changing it changes both, and the text of the alert too.
 */
export const DIAS_CONFERIDOS = 14

/**
 * `tipo` tells the variants apart, and each carries just what its action needs, so a handler that
 * switches on it gets the right fields.
 */
export type AcaoDoAlerta = { rotulo: string } & (
  | { tipo: 'mostrar'; pendencia: Pendencia }
  | { tipo: 'zerar'; funcionarioIds: string[] }
  | { tipo: 'cargos'; postoId: string; dados: CargosDiferentes }
  | { tipo: 'posto' | 'dias'; postoId: string }
)

export interface Alerta {
  /**
   * Distinct within one result. The alerts of a posto include its id under different prefixes,
   * since the same posto can have one about the contract and another about its days.
   */
  chave: string
  grupo: (typeof GRUPOS_DE_ALERTAS)[number]
  gravidade: 'atencao' | 'info'
  titulo: string
  sobre: string
  detalhe: string
  acoes?: readonly AcaoDoAlerta[]
}

/**
 * `chave` has two uses: it is the pendencia looked for in the lines and also the key of the
 * resulting alert.
 */
const PENDENCIAS: readonly (Pick<Alerta, 'titulo' | 'detalhe'> & { chave: Pendencia })[] = [
  {
    chave: 'sem-dia-base',
    titulo: '12x36 ou ciclo sem dia-base',
    detalhe: 'O sistema cobra falta em cada folga real.',
  },
  {
    chave: 'sem-folga',
    titulo: 'Escala especial sem dia de folga',
    detalhe: 'Sem os dias de folga, ninguém folga (art. 67 da CLT).',
  },
  {
    chave: 'dia-inteiro',
    titulo: 'Plantão de 12 horas com 24',
    detalhe: 'A entrada e a saída são à mesma hora: escolha o turno de dia ou o da noite.',
  },
]

/**
 * Counts lotações, not people, and gives at most one alert per pendencia; one that no line has
 * disappears through the empty array.
 */
const dasEscalas = (linhas: readonly LinhaDeEscala[]): Alerta[] =>
  PENDENCIAS.flatMap(textos => {
    const quantas = linhas.filter(({ pendencia }) => pendencia === textos.chave).length
    const acao = { rotulo: 'Mostrar quem', tipo: 'mostrar', pendencia: textos.chave } as const
    return quantas
      ? {
          ...textos,
          grupo: 'Escalas',
          gravidade: 'atencao',
          sobre: pluralizar(quantas, 'lotação', 'lotações'),
          acoes: [acao],
        }
      : []
  })

/**
 * Counts people rather than lotações. Without podeZerar the alert still appears, but with no
 * action, and its text says who can do it.
 */
function dosAfastados(linhas: readonly LinhaDeEscala[], podeZerar: boolean): Alerta | false {
  const funcionarioIds = pessoasDasLinhas(linhas.filter(({ faltaZerar }) => faltaZerar))
  return (
    funcionarioIds.length > 0 && {
      chave: 'afastados',
      grupo: 'Pessoas',
      gravidade: 'atencao',
      titulo: 'Afastado com escala ativa',
      sobre: pluralizar(funcionarioIds.length, 'pessoa', 'pessoas'),
      ...(podeZerar
        ? {
            detalhe: 'A frequência cobra falta em todo dia de escala.',
            acoes: [{ rotulo: 'Zerar a escala', tipo: 'zerar', funcionarioIds }],
          }
        : { detalhe: 'A frequência cobra falta. Zerar a escala é do DP (Admin, RH ou Financeiro).' }),
    }
  )
}

/**
 * Drops the false parts, joins the others with '; ' and closes with a full stop: frase('a', false,
 * 'b') gives 'a; b.'. With no part left it would give a lone '.', so dosDias makes sure there is
 * something to tell before calling it.
 */
const frase = (...partes: (string | false)[]): string => `${partes.filter(Boolean).join('; ')}.`

/**
 * Different cargos come first and return at once, with no figures of who is missing or left over.
 * Otherwise one alert holds everything: the title follows what is missing, even if there is also a
 * surplus, and the detail tells both. `deFora` adds the people with another cargo and the action
 * to count them.
 */
function doContrato({ postoId, postoNome, faltam, sobram, cargosDiferentes: dados, deFora }: LacunaDoPosto): Alerta {
  const contar = (dados: CargosDiferentes) =>
    ({ rotulo: 'Contar estes cargos para o contrato', tipo: 'cargos', postoId, dados }) as const
  const alerta = { chave: `contrato-${postoId}`, grupo: 'Postos', gravidade: 'atencao', sobre: postoNome } as const
  if (dados)
    return {
      ...alerta,
      titulo: 'Cargo diferente do contratado',
      detalhe: `Os cargos da equipe (${dados.cargos.join(', ')}) não são as funções do contrato (${dados.funcoes.join(', ')}).`,
      acoes: [contar(dados)],
    }
  // One missing Vigia and two missing Porteiro become '1 vigia e 2 porteiro'.
  const lista = (diferencas: typeof faltam) =>
    diferencas.map(({ quantos, funcao }) => `${quantos} ${funcao.toLowerCase()}`).join(' e ')
  return {
    ...alerta,
    titulo: faltam.length ? 'Abaixo do contrato' : 'Acima do contrato',
    detalhe: frase(
      faltam.length > 0 && `faltam ${lista(faltam)} — o cliente cobra`,
      !!deFora &&
        `${deFora.pessoas} da equipe ${deFora.pessoas === 1 ? 'tem' : 'têm'} outro cargo (${deFora.cargos.join(', ')})`,
      sobram.length > 0 && `sobram ${lista(sobram)} — a empresa paga e não fatura`,
    ),
    acoes: [{ rotulo: 'Ver o posto', tipo: 'posto', postoId }, ...(deFora ? [contar(deFora)] : [])],
  }
}

/** Sem os previstos, só se espera gente todo dia onde há plantão ou ciclo. */
function pedeGente(posto: Posto, equipe: readonly PessoaDaEquipe[], dia: Dia, expedientes: Expedientes): boolean {
  // A closed day asks for nobody, whatever the contract says. That is what keeps a holiday out of
  // the empty days of a posto that closes on it.
  const { aberto, feriado } = expedientes.noDia(posto.id, dia)
  if (!aberto) return false
  if (!posto.previstos?.length) return equipe.some(({ lotada }) => tipoDeDistribuicao(lotada.tipoJornada) === 'plantao')
  const pede = quantidadeComAEquipe(posto.previstos, equipe, dia, !!feriado)
  // One line asking for somebody on that day is enough; how many are missing is a matter for
  // doContrato.
  return posto.previstos.some(linha => pede(linha) > 0)
}

function dosDias(
  posto: Posto,
  lotacoes: readonly Lotacao[],
  dias: readonly Dia[],
  { expedientes, cadastros }: Pick<Pedido, 'expedientes' | 'cadastros'>,
): Alerta | false {
  // Needs at least one day, because the first and the last are read without a check; the caller
  // passes DIAS_CONFERIDOS of them.
  const periodo = { de: dias[0]!, ate: dias.at(-1)! }
  // The holidays are applied before the coverage is counted, over exactly the days being checked;
  // otherwise somebody excused by a holiday would still count as present.
  const valendo = lotacoes.map(lotacao => comOsFeriados(lotacao, periodo, expedientes))
  const cobertura = coberturaNosDias(valendo, dias)
  const equipe = lotacoes.map(lotada => ({ lotada, funcao: cadastros.pessoaDe(lotada.funcionarioId)?.cargo }))
  // Coverage and days run in parallel, so the index of one serves the other. A day is empty when
  // nobody covers it and the posto asks for people on it; a day off foreseen by the contract is
  // not counted.
  const vazios = dias.filter((dia, i) => !cobertura[i] && pedeGente(posto, equipe, dia, expedientes)).length
  // De três em diante, sempre há dois juntos, e nem por isso o dia seguinte fica vazio.
  const duplas = turmasDo12x36(lotacoes).filter(({ length }) => length === 2)
  // Without pairs this stays at 0, which keeps the sum below numeric and avoids asking about an
  // empty list. Two people with the same base give 7 empty days and 7 together out of 14, and the
  // title then speaks of the empty ones.
  const juntos = duplas.length && diasDeDuplaJunta(duplas.flat(), dias[0]!, dias.length).length
  return (
    vazios + juntos > 0 && {
      chave: `posto-${posto.id}`,
      grupo: 'Postos',
      gravidade: 'atencao',
      titulo: vazios ? 'Dias sem ninguém' : 'Dupla do 12x36 nos mesmos dias',
      sobre: posto.nome,
      detalhe: frase(
        vazios > 0 && `${vazios} dia(s) sem ninguém nos próximos ${DIAS_CONFERIDOS} dias`,
        juntos > 0 && `${juntos} dia(s) com os dois da dupla juntos — no dia seguinte o posto fica vazio`,
      ),
      acoes: [{ rotulo: 'Ver os dias', tipo: 'dias', postoId: posto.id }],
    }
  )
}

/**
 * With five postos the text becomes 'A, B, C e mais 2'; with three or fewer the ending is left
 * out.
 */
const NOMES_A_VISTA = 3

/**
 * Gathers the postos in a single alert, so that many undeclared contracts do not bury the others.
 */
const semPrevistos = (nomes: readonly string[]): Alerta | false =>
  nomes.length > 0 && {
    chave: 'sem-contrato',
    grupo: 'Postos',
    gravidade: 'info',
    titulo: 'Posto sem o contrato declarado',
    sobre:
      nomes.slice(0, NOMES_A_VISTA).join(', ') +
      (nomes.length > NOMES_A_VISTA ? ` e mais ${nomes.length - NOMES_A_VISTA}` : ''),
    detalhe: 'Sem os previstos, não dá para saber se está coberto. Cadastre em Postos → Previstos.',
  }

const semEmpresa = (escalas: number): Alerta | false =>
  escalas > 0 && {
    chave: 'sem-dono',
    grupo: 'Postos',
    gravidade: 'info',
    titulo: 'Escala de posto sem contrato apontado',
    sobre: pluralizar(escalas, 'escala', 'escalas'),
    detalhe: 'Aparece em todas as empresas. Aponte o contrato em Postos para separar.',
  }

interface Pedido {
  linhas: readonly LinhaDeEscala[]
  cadastros: Cadastros
  expedientes: Expedientes
  hoje: Dia
  podeZerar: boolean
  /** As lotações de posto sem empresa; zero enquanto todas as empresas estão à vista. */
  semDono: number
}

/**
 * A posto with no current lotação gets no alert, not even about its contract, because postos are
 * kept by having an entry in porPosto. That same filter is what allows porPosto.get to be read
 * without a check further down. Inactive postos are left out as well.
 */
export function alertasDasEscalas({ linhas, cadastros, expedientes, hoje, podeZerar, semDono }: Pedido): Alerta[] {
  // Quem já saiu da empresa não cobre nada, ainda que a lotação siga ativa.
  const escalas = linhas.flatMap(linha => (linha.hoje ? linha.lotacao : []))
  const porPosto = agruparPor(escalas, ({ postoId }) => postoId)
  const postos = cadastros.postos.filter(posto => postoAtivo(posto) && porPosto.has(posto.id))
  const dias = diasSeguidos(hoje, DIAS_CONFERIDOS)
  const lacunas = lacunasDosPostos({
    postos,
    escalas,
    dias: dias.map(data => ({ data })),
    cargoDe: id => cadastros.pessoaDe(id)?.cargo,
    nomeDe: id => cadastros.pessoaDe(id)?.nome,
  })
  // The lacunas are split in two: those with previstos give one alert each, the others give just
  // their names to a shared one. Contract alerts come before those about days, an order the tests
  // count on.
  return [
    ...dasEscalas(linhas),
    dosAfastados(linhas, podeZerar),
    ...lacunas.filter(lacuna => !lacuna.semPrevistos).map(doContrato),
    ...postos.map(posto => dosDias(posto, porPosto.get(posto.id)!, dias, { expedientes, cadastros })),
    semPrevistos(lacunas.flatMap(lacuna => (lacuna.semPrevistos ? lacuna.postoNome : []))),
    semEmpresa(semDono),
  ].filter(alerta => alerta !== false)
}
