/*
 * Works out what a company's record still lacks and which uses of the system that holds back.
 * faltasDaEmpresa runs the company through the CONFERENCIAS table and returns the entries that
 * apply as plain data. situacaoDoUso reads that list for a single use, and prontidaoDaEmpresa
 * condenses it into one tone and one sentence. The last two don't look at the company again, so
 * the list they get must come from its current data.
 */
import { soDigitos } from '@/data/texto/basico'
import { cnpjValido } from '@/data/texto/documento'
import type { Empresa } from '../tipos'
import { conferirChavePixDaEmpresa } from './chavePixDaEmpresa'
import { cnaeDaEmpresa } from './cnaeDaEmpresa'

/** Para que o sistema usa o cadastro de uma empresa. */
export const USOS_DA_EMPRESA = {
  folha: 'Folha de pagamento',
  esocial: 'eSocial',
  nota: 'Nota fiscal',
  pix: 'Cobrança por Pix',
  papeis: 'Papéis e contracheques',
} as const

/**
 * The keys name the uses in the code, and the values are the words shown in the summary text.
 */
export type UsoDaEmpresa = keyof typeof USOS_DA_EMPRESA

/**
 * The declaration order above is also the order in which blocked uses are listed in the summary.
 */
export const TODOS_OS_USOS = Object.keys(USOS_DA_EMPRESA) as UsoDaEmpresa[]

/**
 * Describes a gap together with where to fix it, and holds no function, so it can be passed on as
 * plain data.
 */
export interface FaltaDaEmpresa {
  chave: string
  /** Quem tem a resposta, quando não é quem preenche. */
  quem?: 'contador'
  /**
   * 'impede' puts the listed uses in 'falta'; 'atencao' only lowers them to 'ressalva'.
   */
  gravidade: 'impede' | 'atencao'
  titulo: string
  usos: readonly UsoDaEmpresa[]
  detalhe: string
  acao: string
  /**
   * Points either to a section of the company form, optionally with a field to focus, or to
   * another route of the app.
   */
  onde: { tipo: 'secao'; id: string; campo?: string } | { tipo: 'rota'; rota: string }
}

/**
 * The predicate answers true when something is missing, not when it is in order. faltasDaEmpresa
 * strips it before returning the entry.
 */
interface Conferencia extends FaltaDaEmpresa {
  falta: (empresa: Empresa) => boolean
}

/**
 * The const assertion keeps tipo as the literal 'secao'; widened to string, it would no longer fit
 * the union in onde.
 */
const naSecao = (id: string, campo: string) => ({ tipo: 'secao', id, campo }) as const

/**
 * True only for Simples with annex 'I-III'. Such a company isn't asked for the FAP.
 */
const pagaNoDas = ({ regimeTributario, anexoSimples }: Empresa) =>
  regimeTributario === 'simples' && anexoSimples === 'I-III'
/**
 * A company linked to another through filialDe is excused from four eSocial questions:
 * classification, legal nature, payroll relief and electronic register. The start month is still
 * asked of it.
 */
const ehFilial = ({ esocial }: Empresa) => !!esocial?.filialDe
/** Com outra natureza jurídica, o eSocial já sabe que a empresa não é cooperativa. */
const cooperativaEmAberto = ({ esocial }: Empresa) =>
  !esocial?.indCoop && (soDigitos(esocial?.natJurid).length !== 4 || soDigitos(esocial?.natJurid) === '2143')

/**
 * Table order is the order of the returned gaps. A new entry needs only its predicate and its
 * texts, and the use summaries pick it up through usos.
 */
const CONFERENCIAS: readonly Conferencia[] = [
  {
    chave: 'cnpj',
    // The only blocking entry that covers all the uses. An invalid CNPJ therefore puts each of
    // them in 'falta' by itself.
    falta: ({ cnpj }) => !cnpjValido(cnpj),
    gravidade: 'impede',
    titulo: 'CNPJ',
    usos: TODOS_OS_USOS,
    detalhe: 'É o CNPJ que identifica a empresa no governo, no banco e nos papéis.',
    acao: 'Informar o CNPJ',
    onde: naSecao('identificacao', 'empresa-cnpj'),
  },
  {
    chave: 'endereco',
    // Looks at the one-line address, not at enderecoPartes, so an older record with just the line
    // passes. Spaces alone count as missing.
    falta: ({ endereco }) => !endereco?.trim(),
    gravidade: 'atencao',
    titulo: 'Endereço',
    usos: ['papeis', 'nota'],
    detalhe: 'Sai no alto dos contracheques, das declarações e das notas.',
    acao: 'Preencher o endereço',
    onde: naSecao('identificacao', 'empresa-cep'),
  },
  {
    chave: 'pix',
    falta: ({ chavePix }) => !chavePix?.trim(),
    gravidade: 'impede',
    titulo: 'Chave Pix',
    usos: ['pix'],
    detalhe: 'Sem ela as faturas saem sem o código para pagar.',
    acao: 'Informar a chave',
    onde: naSecao('recebimento', 'empresa-pix'),
  },
  {
    chave: 'pix-de-outro',
    // Null means no objection to the key; a message, the same one the form shows as an error,
    // counts as a gap.
    falta: empresa => conferirChavePixDaEmpresa(empresa.chavePix, empresa) !== null,
    gravidade: 'impede',
    titulo: 'A chave Pix não é desta empresa',
    usos: ['pix'],
    detalhe: 'Por segurança as faturas saem sem Pix até a chave ser corrigida.',
    acao: 'Conferir a chave',
    onde: naSecao('recebimento', 'empresa-pix'),
  },
  {
    chave: 'pix-cidade',
    falta: ({ pixCidade }) => !pixCidade?.trim(),
    gravidade: 'atencao',
    titulo: 'Cidade do recebedor',
    usos: ['pix'],
    detalhe: 'O código do Pix leva a cidade de quem recebe.',
    acao: 'Informar a cidade',
    onde: naSecao('recebimento', 'empresa-pix-cidade'),
  },
  {
    chave: 'regime',
    quem: 'contador',
    falta: ({ regimeTributario }) => !regimeTributario,
    gravidade: 'atencao',
    titulo: 'Regime tributário',
    usos: ['folha', 'nota'],
    detalhe: 'Até lá os encargos da folha são uma estimativa.',
    acao: 'Escolher o regime',
    onde: naSecao('tributacao', 'empresa-regime'),
  },
  {
    chave: 'anexo',
    quem: 'contador',
    // Asked only once the regime is 'simples'. With no regime at all, just the regime entry
    // appears, so the two are never listed together.
    falta: ({ regimeTributario, anexoSimples }) => regimeTributario === 'simples' && !anexoSimples,
    gravidade: 'atencao',
    titulo: 'Anexo do Simples',
    usos: ['folha'],
    detalhe: 'Diz se o INSS da empresa é pago dentro do DAS ou à parte.',
    acao: 'Escolher o anexo',
    onde: naSecao('tributacao', 'empresa-anexo'),
  },
  {
    chave: 'cnae',
    quem: 'contador',
    // Seven digits make a full CNAE; an empty or partial code fails the same test.
    falta: empresa => cnaeDaEmpresa(empresa).length !== 7,
    gravidade: 'impede',
    titulo: 'CNAE preponderante',
    usos: ['esocial'],
    detalhe: 'A atividade que ocupa mais gente: é dela que sai a alíquota do seguro de acidente (RAT).',
    acao: 'Informar o CNAE',
    onde: naSecao('tributacao', 'empresa-cnae'),
  },
  {
    chave: 'fap',
    quem: 'contador',
    // While the annex of a Simples company is blank, pagaNoDas is false and both the annex and the
    // FAP are listed. Choosing 'I-III' clears the two at once.
    falta: empresa => typeof empresa.fap !== 'number' && !pagaNoDas(empresa),
    gravidade: 'atencao',
    titulo: 'FAP do ano',
    usos: ['folha'],
    detalhe: 'Sem ele a folha calcula o seguro de acidente com 1,0000.',
    acao: 'Informar o FAP',
    onde: naSecao('tributacao', 'empresa-fap'),
  },
  {
    chave: 'esocial-inicio',
    falta: ({ esocial }) => !esocial?.iniValid,
    gravidade: 'impede',
    titulo: 'Início da validade no eSocial',
    usos: ['esocial'],
    detalhe: 'O mês a partir do qual os dados da empresa valem nas tabelas do governo.',
    acao: 'Informar o mês',
    onde: naSecao('esocial', 'esocial-inicio'),
  },
  {
    chave: 'esocial-classificacao',
    quem: 'contador',
    falta: empresa => !ehFilial(empresa) && !empresa.esocial?.classTrib,
    gravidade: 'impede',
    titulo: 'Classificação tributária',
    usos: ['esocial'],
    detalhe: 'Vai no primeiro evento da empresa, o S-1000.',
    acao: 'Escolher a classificação',
    onde: naSecao('esocial', 'esocial-classificacao'),
  },
  {
    chave: 'esocial-natureza',
    // A filled indCoop settles it. Without one, a four-digit nature other than 2143 is enough:
    // 206-2 passes, while 214-3 or a blank remains a gap until the cooperative type is given.
    falta: empresa => !ehFilial(empresa) && cooperativaEmAberto(empresa),
    gravidade: 'impede',
    titulo: 'Natureza jurídica',
    usos: ['esocial'],
    detalhe: 'Está no cartão do CNPJ. Cooperativa diz também de que tipo é.',
    acao: 'Informar a natureza',
    onde: naSecao('esocial', 'esocial-natureza'),
  },
  {
    chave: 'esocial-desoneracao',
    quem: 'contador',
    falta: empresa => !ehFilial(empresa) && !empresa.esocial?.indDesFolha,
    gravidade: 'impede',
    titulo: 'Desoneração da folha',
    usos: ['esocial'],
    detalhe: 'Diz se a empresa troca o INSS patronal pela contribuição sobre a receita.',
    acao: 'Responder',
    onde: naSecao('esocial', 'esocial-desoneracao'),
  },
  {
    chave: 'esocial-registro',
    falta: empresa => !ehFilial(empresa) && !empresa.esocial?.indOptRegEletron,
    gravidade: 'impede',
    titulo: 'Registro eletrônico de empregados',
    usos: ['esocial'],
    detalhe: 'Diz se o livro de registro de empregados é o próprio eSocial.',
    acao: 'Responder',
    onde: naSecao('esocial', 'esocial-registro'),
  },
  {
    chave: 'fiscal',
    // Both the provider and the city are needed. The second test can read fiscal directly because
    // it is reached only when provedor was found.
    falta: ({ fiscal }) => !fiscal?.provedor || !fiscal.municipioIbge,
    gravidade: 'impede',
    titulo: 'Emissão da nota fiscal',
    usos: ['nota'],
    detalhe: 'Faltam o município e o caminho por onde a nota é emitida.',
    acao: 'Configurar',
    onde: { tipo: 'rota', rota: '/app/configuracao-fiscal' },
  },
]

/** O que ainda falta no cadastro. */
export const faltasDaEmpresa = (empresa: Empresa): FaltaDaEmpresa[] =>
  CONFERENCIAS.filter(({ falta }) => falta(empresa)).map(({ falta: _, ...item }) => item)

/**
 * From best to worst: nothing missing, only points of attention, at least one blocker.
 */
export type SituacaoDoUso = 'pronto' | 'ressalva' | 'falta'

/**
 * Expects the full list of gaps and filters it itself, so the same list serves for each use.
 */
export function situacaoDoUso(uso: UsoDaEmpresa, faltas: readonly FaltaDaEmpresa[]): SituacaoDoUso {
  const doUso = faltas.filter(({ usos }) => usos.includes(uso))
  // Blockers are tested first, because one of them outweighs any number of attention points. A
  // missing address alone gives 'ressalva' for 'papeis' and 'nota'.
  if (doUso.some(({ gravidade }) => gravidade === 'impede')) return 'falta'
  return doUso.length ? 'ressalva' : 'pronto'
}

/**
 * tom drives how serious the summary looks, and texto is the finished sentence.
 */
export interface ProntidaoDaEmpresa {
  tom: 'ok' | 'atencao' | 'grave'
  texto: string
}

/**
 * Goes from the most serious outcome to the mildest and stops at the first that fits, so attention
 * points aren't mentioned while something is blocked.
 */
export function prontidaoDaEmpresa(faltas: readonly FaltaDaEmpresa[]): ProntidaoDaEmpresa {
  const semDado = TODOS_OS_USOS.filter(uso => situacaoDoUso(uso, faltas) === 'falta')
  // In the table above, payroll and papers are blocked only by the CNPJ entry, so this text
  // appears when the CNPJ is invalid.
  if (semDado.length === TODOS_OS_USOS.length) return { tom: 'grave', texto: 'Cadastro incompleto' }
  // With just the Pix key empty, the result is "Falta para Cobrança por Pix".
  if (semDado.length)
    return { tom: 'grave', texto: `Falta para ${semDado.map(uso => USOS_DA_EMPRESA[uso]).join(', ')}` }
  // Counts gaps, not uses: a missing address touches two uses but adds one. With the regime
  // missing as well, the text reads "2 pontos a completar".
  const n = faltas.filter(({ gravidade }) => gravidade === 'atencao').length
  return n
    ? { tom: 'atencao', texto: `${n} ${n === 1 ? 'ponto a completar' : 'pontos a completar'}` }
    : { tom: 'ok', texto: 'Completa' }
}
