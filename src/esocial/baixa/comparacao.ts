/*
 * Compares a ficha with the government's portrait field by field and prepares the chosen fields
 * for saving. `paresDe` lines up both sides, `compararComOGoverno` writes them as text and decides
 * which rows differ and which may be copied, and `dadosParaAFicha` repeats that comparison before
 * building the data. The field path, such as `esocial.sexo`, ties it all together: it names the
 * row, comes back as the user's choice and becomes the key in the saved data.
 */
import { grausDeInstrucao, racasCores, rotuloDoCodigo, sexos } from '@/cadastro/dominios'
import { capitalizarSeMaiusculas } from '@/cadastro/empresas/textoDeFora'
import type { EsocialDaFicha, Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { dadosPessoaisDaEntrada } from '../admissao/dadosPessoais'
import type { RetratoNoGoverno } from './retratoNoGoverno'

type TipoDoValor = 'data' | 'dinheiro' | 'sexo' | 'racaCor' | 'grauInstr' | 'estCiv' | 'lista' | 'sim' | 'texto'

/**
 * `naFicha` and `noGoverno` keep the values before formatting; the screen formats them with
 * `valorParaComparar` and `tipo`. `igual` and `aplicavel` are not opposites: a row can differ and
 * still not be open to copying.
 */
export interface LinhaDaComparacao {
  campo: string
  rotulo: string
  tipo: TipoDoValor
  naFicha: unknown
  noGoverno: unknown
  igual: boolean
  aplicavel: boolean
}

/**
 * Serves two ways: it writes the government's code on screen, and it gives the text that
 * `dadosParaAFicha` saves in `estadoCivil`.
 */
const ESTADOS_CIVIS: Partial<Record<string, string>> = {
  1: 'Solteiro(a)',
  2: 'Casado(a)',
  3: 'Divorciado(a)',
  4: 'Separado(a)',
  5: 'Viúvo(a)',
}

const DEFICIENCIAS = {
  fisica: 'física',
  visual: 'visual',
  auditiva: 'auditiva',
  mental: 'mental',
  intelectual: 'intelectual',
  reabilitado: 'reabilitado(a)',
}

/**
 * Zero and `false` are not empty, so 0 dependents is a real value that can be compared and copied.
 */
const ehVazio = (valor: unknown) => valor == null || valor === '' || (Array.isArray(valor) && !valor.length)

/**
 * Called only after `valorParaComparar` has ruled out empty values, so none of these has to handle
 * null.
 */
const ESCRITAS: Record<TipoDoValor, (valor: unknown) => string> = {
  // Falls back to the raw text when the date can't be written, so a malformed one remains visible.
  data: valor => diaBr(valor) || String(valor),
  // Takes cents; anything that isn't a finite number, even digits in a string, becomes a dash.
  dinheiro: valor => (Number.isFinite(valor) ? formatarCentavos(valor as number) : '—'),
  sexo: valor => rotuloDoCodigo(sexos, valor),
  racaCor: valor => rotuloDoCodigo(racasCores, valor),
  grauInstr: valor => rotuloDoCodigo(grausDeInstrucao, valor),
  estCiv: valor => ESTADOS_CIVIS[String(valor)] ?? String(valor),
  // Accepts a single value or a list, as `flat` undoes the extra wrapping.
  lista: valor => [valor].flat().join(', '),
  sim: String,
  texto: String,
}

/**
 * The table and the comparison both use this text, so two values that are shown alike count as
 * equal.
 */
export const valorParaComparar = (valor: unknown, tipo: TipoDoValor): string =>
  ehVazio(valor) ? '—' : ESCRITAS[tipo](valor)

/**
 * Sorted so that the same dependents in another order don't show as a difference. Only name and
 * birth date take part. A missing list stays undefined and is written as a dash.
 */
const dependentesDe = (lista: EsocialDaFicha['dependentes']) =>
  lista?.map(({ nome, dtNascto }) => `${nome} (${diaBr(dtNascto)})`).sort()

/**
 * Follows the order of `DEFICIENCIAS` on both sides, so no sorting is needed. No marks gives an
 * empty list, which counts as empty.
 */
const deficienciasDe = (marcas: EsocialDaFicha['deficiencia']) =>
  Object.entries(DEFICIENCIAS).flatMap(([marca, nome]) => (marcas?.[marca as keyof typeof DEFICIENCIAS] ? nome : []))

/**
 * Hours and description only: 40 and "Manhã" give "40 h por semana, Manhã". The other jornada
 * fields don't enter the comparison, though saving carries them along.
 */
const resumoDaJornada = (jornada: EsocialDaFicha['jornada']) =>
  [jornada?.qtdHrsSem && `${jornada.qtdHrsSem} h por semana`, jornada?.dscJorn].filter(Boolean)

/**
 * Without a type, the pair is compared as plain text.
 */
type Par = [campo: string, rotulo: string, naFicha: unknown, noGoverno: unknown, tipo?: TipoDoValor]

/**
 * Each side is brought to a comparable form here: the ficha's CEP loses its punctuation, a missing
 * IR dependent count becomes 0, and marital status uses the code worked out from the ficha, or its
 * own text when there is no code. A new field added here also needs an entry in `valores` if its
 * compared value isn't what should be saved.
 */
function paresDe(ficha: Funcionario, retrato: RetratoNoGoverno): Par[] {
  const { esocial = {} } = ficha
  const { trabalhador: pessoa, contrato, sucessao, reciboDaAdmissao } = retrato
  const { endereco = {} } = pessoa
  const { transferencia } = esocial
  return [
    [
      'esocial.admissaoNoGoverno',
      'Admissão já no governo',
      esocial.admissaoNoGoverno && 'Sim',
      reciboDaAdmissao && 'Sim',
      'sim',
    ],
    [
      'esocial.matriculaNoEsocial',
      'Matrícula no eSocial',
      esocial.matriculaNoEsocial || ficha.matricula,
      retrato.matricula,
    ],
    ['nome', 'Nome', ficha.nome, pessoa.nome],
    ['esocial.nmSoc', 'Nome social', esocial.nmSoc, pessoa.nmSoc],
    ['dataNasc', 'Nascimento', ficha.dataNasc, pessoa.dtNascto, 'data'],
    ['esocial.sexo', 'Sexo', esocial.sexo, pessoa.sexo, 'sexo'],
    ['esocial.racaCor', 'Raça e cor', esocial.racaCor, pessoa.racaCor, 'racaCor'],
    ['esocial.grauInstr', 'Escolaridade', esocial.grauInstr, pessoa.grauInstr, 'grauInstr'],
    ['estadoCivil', 'Estado civil', dadosPessoaisDaEntrada(ficha).estCiv || ficha.estadoCivil, pessoa.estCiv, 'estCiv'],
    ['esocial.paisNascto', 'País de nascimento', esocial.paisNascto, pessoa.paisNascto],
    ['esocial.paisNac', 'Nacionalidade', esocial.paisNac, pessoa.paisNac],
    ['cep', 'CEP', soDigitos(ficha.cep), endereco.cep],
    ['logradouro', 'Logradouro', ficha.logradouro, endereco.logradouro],
    ['numero', 'Número', ficha.numero, endereco.numero],
    ['complemento', 'Complemento', ficha.complemento, endereco.complemento],
    ['bairro', 'Bairro', ficha.bairro, endereco.bairro],
    ['esocial.codMunicEndereco', 'Município (IBGE)', esocial.codMunicEndereco, endereco.codMunic],
    ['uf', 'UF', ficha.uf, endereco.uf],
    [
      'esocial.dependentes',
      'Dependentes',
      dependentesDe(esocial.dependentes),
      dependentesDe(pessoa.dependentes),
      'lista',
    ],
    ['dependentesIrrf', 'Dependentes no IR', ficha.dependentesIrrf ?? 0, pessoa.dependentesIrrf],
    [
      'esocial.deficiencia',
      'Deficiência',
      deficienciasDe(esocial.deficiencia),
      deficienciasDe(pessoa.deficiencia),
      'lista',
    ],
    ['admissao', 'Admissão', ficha.admissao, retrato.dtAdm, 'data'],
    ['cargo', 'Cargo', ficha.cargo, contrato.cargo],
    ['salarioCentavos', 'Salário', ficha.salarioCentavos, contrato.salarioCentavos, 'dinheiro'],
    ['esocial.jornada', 'Jornada', resumoDaJornada(esocial.jornada), resumoDaJornada(contrato.jornada), 'lista'],
    ['esocial.dtBase', 'Mês da data-base', esocial.dtBase, retrato.dtBase],
    [
      'esocial.cnpjSindCategProf',
      'CNPJ do sindicato',
      limparDocumento(esocial.cnpjSindCategProf),
      retrato.cnpjSindCategProf,
    ],
    ['esocial.transferencia', 'Veio por transferência em', transferencia?.dtTransf, sucessao?.dtTransf, 'data'],
    ['desligamentoEm', 'Saída', ficha.desligamentoEm, retrato.desligamento?.dtDeslig, 'data'],
  ]
}

/** Mexem no pagamento e têm data: mudam na ficha, pelo caminho de sempre. */
const SO_SE_COMPARAM = ['admissao', 'cargo', 'salarioCentavos', 'desligamentoEm']

export function compararComOGoverno(ficha: Funcionario, retrato: RetratoNoGoverno): LinhaDaComparacao[] {
  // Once a dated contract change has touched the jornada, it is locked like the fields in
  // `SO_SE_COMPARAM`, because overwriting it directly would bypass that history.
  const jornadaTemHistorico = ficha.vigenciasContratuais?.some(({ muda }) => 'jornada' in muda)
  return paresDe(ficha, retrato).map(([campo, rotulo, naFicha, noGoverno, tipo = 'texto']) => {
    // Empty values of different kinds meet as the same dash: undefined on the ficha and an empty
    // list from the government come out equal.
    const [daqui, deLa] = [naFicha, noGoverno].map(valor => normalizarTexto(valorParaComparar(valor, tipo)).trim())
    const travado = SO_SE_COMPARAM.includes(campo) || (campo === 'esocial.jornada' && jornadaTemHistorico)
    const igual = daqui === deLa
    // A gap at the government never erases the ficha: with "Centro" here and nothing there, the
    // row differs but is not `aplicavel`.
    return { campo, rotulo, tipo, naFicha, noGoverno, igual, aplicavel: !igual && !travado && !ehVazio(noGoverno) }
  })
}

/**
 * Joins runs of blanks and tames all-capitals text: "ANA  DE LIMA" becomes "Ana de Lima".
 */
const comoNaFicha = (texto: unknown) => capitalizarSeMaiusculas(String(texto).replace(/\s+/g, ' ').trim())

/**
 * Gives the data ready for `updateItem`, keyed by field path, and the names of the fields that
 * really go in. It writes nothing itself, and takes the time from outside.
 */
export function dadosParaAFicha(
  ficha: Funcionario,
  retrato: RetratoNoGoverno,
  escolhidos: readonly string[],
  usuario: { nome?: string | null },
  instante: string,
): { dados: Record<string, unknown>; campos: string[] } {
  // Guards against writing one person's data on another's ficha. Only the ficha's CPF is stripped
  // to digits, so the portrait must already carry bare digits.
  if (soDigitos(ficha.cpf) !== retrato.cpf) return { dados: {}, campos: [] }
  const { trabalhador, contrato, sucessao } = retrato
  // Conversions for fields whose compared value is not what the ficha stores. Dependents,
  // deficiency and jornada are compared as summaries, so the full data comes from the portrait
  // instead. Jornada is merged: if the ficha has 44 hours and a description and the government
  // sends 40 and an empty description, the result is 40 with the ficha's description. Fields not
  // listed are saved as they came.
  const valores: Partial<Record<string, (noGoverno: unknown) => unknown>> = {
    'esocial.admissaoNoGoverno': () => ({
      recibo: retrato.reciboDaAdmissao,
      informadoEm: instante,
      informadoPor: `Trazido do eSocial por ${usuario.nome?.slice(0, 80) || 'usuário'}`,
    }),
    // An unknown code gives undefined, and the loop below then leaves the field out.
    estadoCivil: codigo => ESTADOS_CIVIS[String(codigo)],
    'esocial.dependentes': () => trabalhador.dependentes,
    'esocial.deficiencia': () => trabalhador.deficiencia,
    'esocial.jornada': () => ({
      ...ficha.esocial?.jornada,
      ...Object.fromEntries(Object.entries(contrato.jornada ?? {}).filter(([, valor]) => !ehVazio(valor))),
    }),
    'esocial.transferencia': () => ({
      tpAdmissao: '2',
      cnpjAnterior: sucessao?.cnpjAnterior ?? null,
      matriculaAnterior: sucessao?.matricAnt ?? null,
      dtTransf: sucessao?.dtTransf ?? null,
      observacao: 'Trazido do eSocial',
    }),
    // Text that isn't a number becomes 0: "2" is saved as 2, "abc" as 0.
    dependentesIrrf: quantos => Number(quantos) || 0,
    ...Object.fromEntries(['logradouro', 'nome', 'bairro', 'complemento', 'esocial.nmSoc'].map(c => [c, comoNaFicha])),
  }
  // Compared again with the ficha received here, so the list of choices alone can't push through a
  // locked, equal or unknown field.
  const linhas = compararComOGoverno(ficha, retrato)
  const dados: Record<string, unknown> = {}
  for (const campo of escolhidos) {
    const linha = linhas.find(uma => uma.campo === campo && uma.aplicavel)
    const valor = linha && (valores[campo] ? valores[campo](linha.noGoverno) : linha.noGoverno)
    // Skipping undefined keeps `campos` true to what is written, and the window's message counts
    // from it. A repeated choice just sets the same key again.
    if (valor !== undefined) dados[campo] = valor
  }
  return { dados, campos: Object.keys(dados) }
}
