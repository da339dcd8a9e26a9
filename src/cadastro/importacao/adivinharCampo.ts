import { palavras } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { type CampoDaPlanilha, diaDaCelula, horaDaCelula, numerosDoCpf } from './camposDaPlanilha'

export interface Palpite {
  campo: CampoDaPlanilha | 'ignorar'
  /** De 0 a 1. */
  confianca: number
}

/** Na ordem em que se procura: "nome da mãe" vem antes de "nome", que também está nele. */
const SINONIMOS: readonly (readonly [CampoDaPlanilha, readonly string[]])[] = [
  ['nomeMae', ['nome da mae', 'nome mae', 'mae', 'filiacao']],
  ['dataNasc', ['data de nascimento', 'data nascimento', 'dt nascimento', 'dt nasc', 'data nasc', 'nascimento']],
  ['admissao', ['data de admissao', 'data admissao', 'dt admissao', 'admissao', 'data de entrada', 'data de inicio']],
  ['feriasEmAbertoDesde', ['ferias em aberto desde']],
  ['diasDeFeriasEmAberto', ['dias de ferias em aberto']],
  ['horaEntrada', ['horario de entrada', 'hora de entrada', 'hora entrada', 'entrada']],
  ['empresa', ['empresa', 'razao social', 'empregador', 'filial']],
  ['vinculo', ['vinculo', 'vinculo empregaticio', 'tipo de vinculo', 'tipo de contrato']],
  ['cpf', ['cpf', 'cpf do funcionario', 'cpf do colaborador']],
  ['rg', ['rg', 'registro geral', 'identidade', 'carteira de identidade']],
  ['pis', ['pis', 'pis pasep', 'pasep', 'nis', 'nit']],
  ['matricula', ['matricula', 'registro', 'codigo', 'cod', 'chapa', 'cracha']],
  ['cargo', ['cargo', 'funcao', 'ocupacao']],
  ['setor', ['setor', 'departamento', 'depto', 'area', 'lotacao', 'centro de custo']],
  ['salario', ['salario', 'salario base', 'salario contratual', 'remuneracao']],
  ['tel', ['telefone', 'celular', 'tel', 'whatsapp', 'fone', 'contato']],
  ['email', ['email', 'e mail', 'correio eletronico']],
  ['cep', ['cep']],
  ['logradouro', ['logradouro', 'endereco', 'rua']],
  ['bairro', ['bairro']],
  ['cidade', ['cidade', 'municipio', 'localidade']],
  ['uf', ['uf', 'estado']],
  ['banco', ['banco', 'cod banco', 'codigo do banco', 'codigo banco']],
  ['agencia', ['agencia', 'ag']],
  ['conta', ['conta', 'conta corrente', 'numero da conta', 'n conta', 'cc']],
  [
    'nome',
    [
      'nome',
      'nome completo',
      'nome do funcionario',
      'nome do colaborador',
      'nome do empregado',
      // Ao lado de um destes, a que só se chama assim traz o número da pessoa.
      'funcionario',
      'colaborador',
      'empregado',
    ],
  ],
]

/** Os títulos que os programas de folha dão à coluna deste campo. */
export const titulosDoCampo = (campo: CampoDaPlanilha): readonly string[] =>
  SINONIMOS.find(([um]) => um === campo)?.[1] ?? []

const PELO_TITULO = 0.9
const PELO_PEDACO = 0.65

/** "C.P.F." e "Dt. Admissão" como se dizem: iniciais com ponto são uma sigla. */
export const lerTitulo = (cabecalho: string): string =>
  palavras(cabecalho)
    .join(' ')
    .replace(/\b(\w) (?=\w\b)/g, '$1')

/** O que se ganha num dia não é o salário de um mês, ainda que pareça dinheiro; e a "Conta salário" é uma conta. */
const naoEhSalario = (titulo: string) => /\bdiari[ao]s?\b|\bconta\b/.test(titulo)

function campoDoTitulo(cabecalho: string): Palpite | null {
  const titulo = lerTitulo(cabecalho)
  let pedaco: Palpite | null = null
  for (const [campo, nomes] of SINONIMOS) {
    if (campo === 'salario' && naoEhSalario(titulo)) continue
    if (nomes.includes(titulo)) return { campo, confianca: PELO_TITULO }
    const contem = (nome: string) => nome.length >= 3 && ` ${titulo}`.includes(` ${nome}`)
    if (!pedaco && nomes.some(contem)) pedaco = { campo, confianca: PELO_PEDACO }
  }
  return pedaco
}

const TELEFONE = /^(?:\+?55)?0?[1-9]{2}(?:9\d{8}|[2-5]\d{7})$/
const QUANTIA = /^(?:R\$\s*)?\d{1,3}(?:\.?\d{3})*,\d{1,2}$|^R\$\s*\d[\d.]*$/

/** Na ordem em que ganham o empate. */
const PELO_CONTEUDO: readonly (readonly [CampoDaPlanilha, (amostra: string) => boolean])[] = [
  ['cpf', amostra => /^[\d.\s-]+$/.test(amostra) && cpfValido(numerosDoCpf(amostra))],
  ['email', amostra => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(amostra)],
  ['tel', amostra => TELEFONE.test(amostra.replace(/[\s().-]/g, ''))],
  ['salario', amostra => QUANTIA.test(amostra)],
  ['horaEntrada', amostra => horaDaCelula(amostra) !== ''],
]

const parte = (amostras: readonly string[], reconhece: (amostra: string) => boolean): number =>
  amostras.length ? amostras.filter(reconhece).length / amostras.length : 0

export const DE_DATA: ReadonlySet<string> = new Set<CampoDaPlanilha>(['admissao', 'dataNasc', 'feriasEmAbertoDesde'])

/** "Estado civil" não é a UF, nem "Banco de horas" a conta ou um horário: a ficha não os recebe daqui. */
const FALA_DE_OUTRA_COISA = /\bestado civil\b|\bbanco (?:de )?horas\b/

/** O campo da ficha que a coluna parece trazer, pelo título e pelo que há nela. */
export function adivinharCampo(cabecalho: string, amostras: readonly string[]): Palpite {
  if (FALA_DE_OUTRA_COISA.test(lerTitulo(cabecalho))) return { campo: 'ignorar', confianca: 0 }
  const doTitulo = campoDoTitulo(cabecalho)
  const semSalario = naoEhSalario(lerTitulo(cabecalho))
  const doConteudo = PELO_CONTEUDO.map(([campo, reconhece]) => ({
    campo,
    confianca: semSalario && campo === 'salario' ? 0 : parte(amostras, reconhece),
  })).reduce((melhor, palpite) => (palpite.confianca > melhor.confianca ? palpite : melhor))

  if (doTitulo && (doTitulo.campo === doConteudo.campo || doConteudo.confianca < 0.6)) {
    const comDatas = DE_DATA.has(doTitulo.campo) && parte(amostras, amostra => diaDaCelula(amostra) !== '') > 0.6
    return comDatas ? { ...doTitulo, confianca: Math.min(1, doTitulo.confianca + 0.1) } : doTitulo
  }
  if (doConteudo.confianca >= 0.7) return doConteudo
  return doTitulo ?? { campo: 'ignorar', confianca: 0 }
}

/** O campo que o título diz com todas as letras: não é um palpite pelo que há na coluna. */
export function campoDitoPeloTitulo(cabecalho: string): Palpite['campo'] | undefined {
  const doTitulo = campoDoTitulo(cabecalho)
  return doTitulo?.confianca === PELO_TITULO ? doTitulo.campo : undefined
}
