import { type ChaveDaCategoria, chavesDasCategorias, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { funcaoDoCargo } from '@/cadastro/cargos/funcaoDoCargo'
import type { FuncaoDaTabela } from '@/convencoes/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { centavosDoTexto } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { type FormularioDaConvencao, formularioVazio, pisoVazio } from './formulario'

const MESES = [
  'janeiro',
  'fevereiro',
  'marco',
  'abril',
  'maio',
  'junho',
  'julho',
  'agosto',
  'setembro',
  'outubro',
  'novembro',
  'dezembro',
]
const mesDoNome = (nome = ''): string => {
  const lugar = MESES.indexOf(normalizarTexto(nome))
  return lugar < 0 ? '' : String(lugar + 1).padStart(2, '0')
}

const DIA_POR_EXTENSO = String.raw`(\d{1,2})[º°o]?\s+de\s+(\p{L}+)\s+de\s+(\d{4})`
const VIGENCIA = new RegExp(String.raw`per[ií]odo\s+de\s+${DIA_POR_EXTENSO}\s+a\s+${DIA_POR_EXTENSO}`, 'iu')
const DATA_BASE = /data-base\s+da\s+categoria\s+em\s+\d{1,2}[º°o]?\s+de\s+(\p{L}+)/iu

const diaDe = (dia = '', mes = '', ano = ''): Dia | '' => {
  const lido = `${ano}-${mesDoNome(mes)}-${dia.padStart(2, '0')}`
  return ehDiaIso(lido) ? lido : ''
}

interface Parte {
  nome: string
  cnpj: string
}

const CNPJ_DA_PARTE = /,\s*CNPJ\s+n[.º°]*\s*([\dA-Z][\dA-Z./-]{12,17})/gi

/** O registro abre com números e datas, e com o endereço em que se confere. */
const CABECALHO = /^.*(?:\d{4}\S*|https?:\S+)\s/i

/** "SINDICATO X, CNPJ n. 00.000.000/0001-00, neste ato…; E SINDICATO Y, CNPJ n. …": o nome pode ter vírgulas e barras. */
function partesDe(texto: string): Parte[] {
  let lido = 0
  return [...texto.matchAll(CNPJ_DA_PARTE)].map(achado => {
    const antes = texto.slice(lido, achado.index)
    const nome = lido ? antes.slice(antes.lastIndexOf(';') + 1) : antes.replace(CABECALHO, '')
    lido = achado.index + achado[0].length
    return { nome: nome.trim().replace(/^E\s+/, ''), cnpj: limparDocumento(achado[1]) }
  })
}

// O registro abrevia: "SIND DOS EMPREG DE EMPR DE SEGURANCA", "SIND EMP EM EMP DE ASSEIO".
const TRABALHADORES = String.raw`\bempreg(?!ador|os?\b)|\btrab(?!alho\b|\s+temp)|\bvigilantes\b|\bbombeiros\b|\bdos\s+empr?\b|\bempr?\s+(?:(?:em|de|das)\s+)?empr?(?:esas)?\b`
const EMPRESAS = String.raw`\bempresa|\bempr?\b|\bempregador|patrona`
const QUEM_REPRESENTA = new RegExp(`(?<trabalhadores>${TRABALHADORES})|(?<empresas>${EMPRESAS})`)

/** O nome pode falar dos dois: "dos empregados em empresas", "das empresas de formação de vigilantes". O primeiro é de quem ele é. */
function representa({ nome }: Parte): 'trabalhadores' | 'empresas' | null {
  const achados = QUEM_REPRESENTA.exec(normalizarTexto(nome))?.groups
  return achados ? (achados.trabalhadores ? 'trabalhadores' : 'empresas') : null
}

interface Lugares {
  uf: string
  municipios: string[]
}

/** "Acari/RN, Açu/RN e Natal/RN"; só a sigla é o estado inteiro. */
function lugaresDe(texto: string): Lugares {
  const [, lista = ''] = /abrang[eê]ncia\s+territorial\s+em\s+(.+?)(?:\.\s|\.$|$)/iu.exec(texto) ?? []
  const lugares = lista.split(/,|\s+e\s+(?=[^,]*\/[A-Z]{2}\b)/).map(lugar => lugar.trim())
  const lidos = lugares.map(lugar => /^(?:(.+)\/)?([A-Z]{2})$/.exec(lugar))
  return {
    uf: lidos.find(Boolean)?.[2] ?? '',
    municipios: lidos.flatMap(lido => lido?.[1]?.trim() || []),
  }
}

const CATEGORIAS: Record<Exclude<ChaveDaCategoria, 'outra'>, RegExp> = {
  vigilancia: /vigilan|seguranca privada/,
  asseio: /asseio|conservacao|limpeza/,
  bombeiroCivil: /bombeir/,
}

const categoriaDe = (texto: string): ChaveDaCategoria | null =>
  chavesDasCategorias.find(chave => chave !== 'outra' && CATEGORIAS[chave].test(normalizarTexto(texto))) ?? null

interface Clausula {
  titulo: string
  linhas: string[]
}

function clausulasDe(linhas: readonly string[]): Clausula[] {
  const clausulas: Clausula[] = []
  for (const linha of linhas) {
    const [, titulo] = /^CL[ÁA]USULA\s+[^-–]+[-–]\s*(.+)$/u.exec(linha) ?? []
    if (titulo) clausulas.push({ titulo: normalizarTexto(titulo), linhas: [] })
    else clausulas.at(-1)?.linhas.push(linha)
  }
  return clausulas
}

const MENOR_SALARIO = 500_00
const MAIOR_SALARIO = 50_000_00
const MAIOR_REFEICAO = 200_00

const LINHA_DA_TABELA =
  /^(?:[a-z\d]{1,3}[).]\s*)?(.{3,90}?)[\s:.–-]+(?:R\$\s*)?(\d{1,3}(?:\.\d{3})+,\d{2}|\d+,\d{2})\s*(.*)$/iu

/** As linhas "VIGILANTE R$ 2.100,00 + 30%" das cláusulas de piso. */
const funcoesDe = (clausulas: readonly Clausula[]): FuncaoDaTabela[] =>
  clausulas
    .filter(
      ({ titulo }) => /\bpisos?\b|\bsalari(o|os|al|ais)\b/.test(titulo) && !/reajuste|familia|13|decimo/.test(titulo),
    )
    .flatMap(({ linhas }) => linhas)
    .flatMap((linha): FuncaoDaTabela[] => {
      const [, nome = '', valor, complemento = ''] = LINHA_DA_TABELA.exec(linha) ?? []
      const centavos = centavosDoTexto(valor ?? '')
      const resto = complemento
        .replace(/^\([^()\d]*\)/, '')
        .replace(/[;.]+$/, '')
        .trim()
      const serve = centavos >= MENOR_SALARIO && centavos <= MAIOR_SALARIO && /\p{L}{3}/u.test(nome)
      return serve ? [{ nome: nome.trim(), centavos, ...(resto && { complemento: resto }) }] : []
    })

const textoDa = (clausulas: readonly Clausula[], titulo: RegExp): string =>
  clausulas
    .filter(clausula => titulo.test(clausula.titulo))
    .flatMap(({ linhas }) => linhas)
    .join(' ')

const percentualEm = (texto: string): string => /(\d{1,3}(?:,\d{1,2})?)\s*%/.exec(texto)?.[1] ?? ''

const HORAS_DA_NOITE = new Set([22, 5])

/** Diz outra noite, ou outra hora noturna, que não as que se guardam: das 22:00 às 05:00, com 52 minutos e 30 segundos. */
function dizOutraNoite(clausula: string): boolean {
  const texto = normalizarTexto(clausula).replace(/\s*\([^)]*\)/g, '')
  const horas = [...texto.matchAll(/\b(?:d?as\s+(\d{1,2})(?!\d)|(?:ate|entre|a|e)\s+(\d{1,2})(?::\d|\s?h))/g)]
  return (
    /\b(?:60|sessenta)\s+minutos|\b(?:nao|sem)\b[^.;]{0,80}\breduc/.test(texto) ||
    horas.some(([, das, ate]) => !HORAS_DA_NOITE.has(Number(das ?? ate)))
  )
}

/** Sem os títulos dos capítulos seguintes, que no PDF vêm antes da outra cláusula. */
function corpoDa({ linhas }: Clausula): string {
  const ultima = linhas.findLastIndex(linha => linha !== linha.toUpperCase())
  return linhas.slice(0, ultima + 1 || undefined).join(' ')
}

/** "O piso da categoria é fixado na quantia de R$ 994,72" não é o nome de um cargo, mas pode dizer de que função é o piso. */
const ehUmaFrase = ({ nome }: FuncaoDaTabela): boolean =>
  /\s(?:de|em|para|por|ao|será)$/i.test(nome) || /\s(?:a|à|é)$/.test(nome)

/** O piso de cada função que o sistema conhece: o primeiro da tabela, que é o de quem não tem adicional de posto. */
function pisosDe(funcoes: readonly FuncaoDaTabela[]) {
  const pisos = new Map<string, number>()
  for (const { nome, centavos } of funcoes) {
    const funcao = funcaoDoCargo(nome, undefined)?.funcao
    if (funcao && !pisos.has(funcao)) pisos.set(funcao, centavos)
  }
  return [...pisos].map(([funcao, centavos]) => ({ ...pisoVazio(funcao), centavos }))
}

export const NAO_E_EXTRATO =
  'Não reconheci este arquivo como extrato de convenção do Mediador (MTE). Confira se é o PDF do registro.'

/** O primeiro valor que a cláusula diz; zero, se é o de um mês. */
function alimentacaoPorDia(clausula: string): number {
  const [, antes = '', valor = '', depois = ''] =
    /(?:^|[.;])([^.;]*?)R\$\s*([\d.]+,\d{2})((?:(?!R\$)(?:[^.;]|\.(?=\d)))*)/.exec(clausula) ?? []
  const frase = normalizarTexto(antes + depois)
  return /\bmes\b|\bmensa/.test(frase) && !/\bdia/.test(frase) ? 0 : centavosDoTexto(valor)
}

/** O extrato do registro, na forma do formulário; nulo quando o texto não é um. */
export function lerExtrato(linhas: readonly string[]): FormularioDaConvencao | null {
  const texto = linhas.join(' ').replace(/\s+/g, ' ')
  const clausulas = clausulasDe(linhas)
  const [registro] =
    /[A-Z]{2}\d{6}\/\d{4}/.exec(/N[ÚU]MERO DE REGISTRO NO MTE:?(.{0,40})/u.exec(texto)?.[1] ?? '') ?? []
  const [solicitacao] = /MR\d{6}\/\d{4}/.exec(texto) ?? []
  const funcoes = funcoesDe(clausulas)
  const tabelaDeFuncoes = funcoes.filter(funcao => !ehUmaFrase(funcao))
  if (!registro && !tabelaDeFuncoes.length) return null

  const vazio = formularioVazio()
  const partes = partesDe(texto.slice(0, texto.search(/celebram/i) + 1 || undefined))
  const ehAcordo = /acordo coletivo de trabalho/i.test(texto.slice(0, 300))
  const laboral =
    partes.find(parte => representa(parte) === 'trabalhadores') ?? partes.find(parte => !representa(parte))
  const outras = partes.filter(parte => parte !== laboral)
  const outra = outras.find(parte => representa(parte) !== 'trabalhadores') ?? outras[0]
  const vigencia = VIGENCIA.exec(texto) ?? []
  const vigenteDe = diaDe(...vigencia.slice(1, 4))
  const vigenteAte = diaDe(...vigencia.slice(4, 7))
  const { uf, municipios } = lugaresDe(texto)
  const categoria = categoriaDe(/abranger[áa].{0,400}/iu.exec(texto)?.[0] ?? '') ?? categoriaDe(laboral?.nome ?? '')
  const alimentacao = textoDa(clausulas, /alimentacao|refeicao/)
  const porDia = alimentacaoPorDia(alimentacao)
  const noturno = percentualEm(textoDa(clausulas, /noturn/))
  const outraNoite = clausulas
    .filter(({ titulo }) => /noturn/.test(titulo))
    .map(corpoDa)
    .filter(dizOutraNoite)
  const reajustePct = percentualEm(textoDa(clausulas, /reajust|correc/))
  const dataBaseMes = mesDoNome(DATA_BASE.exec(texto)?.[1])
  const pisos = pisosDe(funcoes)
  const anos = [vigenteDe, vigenteAte].map(dia => dia.slice(0, 4)).filter(Boolean)

  const lido: [oQue: string, achou: unknown][] = [
    ['os sindicatos', laboral],
    ['a vigência', vigenteDe],
    ['a data-base', dataBaseMes],
    ['os municípios ou o estado', uf],
    ['a tabela de funções', tabelaDeFuncoes.length],
    ['o reajuste', reajustePct],
    ['a alimentação', porDia > 0 && porDia <= MAIOR_REFEICAO],
    ['o adicional noturno', noturno],
  ]
  return {
    ...vazio,
    nome: [ehAcordo ? 'ACT' : 'CCT', categoria ? NOMES_DAS_CATEGORIAS[categoria] : laboral?.nome, uf, anos.join('/')]
      .filter(Boolean)
      .join(' '),
    uf: uf || vazio.uf,
    categoria: categoria ?? 'outra',
    municipios: municipios.join(', '),
    sindicatoLaboral: laboral?.nome ?? '',
    sindicatoPatronalCnpj: ehAcordo ? '' : (outra?.cnpj ?? ''),
    tipo: ehAcordo ? 'act' : 'cct',
    empresaCnpj: ehAcordo ? (outra?.cnpj ?? '') : '',
    registroMediador: registro ?? solicitacao ?? '',
    situacaoRegistro: registro ? 'registrada' : 'assinada',
    vigenteDe,
    vigenteAte,
    dataBaseMes: dataBaseMes || vazio.dataBaseMes,
    pisos: pisos.length ? pisos : vazio.pisos,
    tabelaDeFuncoes,
    reajustePct,
    alimentacao:
      porDia > 0 && porDia <= MAIOR_REFEICAO
        ? { centavosPorDia: porDia, descontoPct: percentualEm(alimentacao) }
        : null,
    noturno: noturno ? { percentual: noturno, inicio: '22:00', fim: '05:00' } : null,
    observacoes: outraNoite,
    naoLido: lido.filter(([, achou]) => !achou).map(([oQue]) => oQue),
  }
}
