/*
 * Turns an order into lines, checks them, and writes them as delimited or positional text
 * according to a LayoutDeArquivo. linhasDoArquivo gives the lines, conferirLinhasDoLayout lists
 * their problems and marks which ones block, and escreverPlanilha formats each column and joins
 * the records. The writer runs none of those checks, so the problems have to be looked at before
 * its text is used.
 */
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { cpfValido, limparDocumento } from '@/data/texto/documento'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { Beneficio } from '../../compraDeBeneficio'
import { nomeDoSistema } from '../../transporte/cartoes'
import { cartaoDaFicha, cpfCompleto, soAsFrases } from '../arquivos/pessoa'
import { campoA, campoN, emLatin1, emLinhas } from '../arquivos/posicional'
import type { PedidoDeArquivo } from '../arquivos/tipos'
import type { CampoDeTexto, ColunaDoLayout, LayoutDeArquivo } from './layouts'

export interface LinhaDoArquivo extends Partial<Record<CampoDeTexto | 'cpf' | 'nome' | 'cnpj', string | null>> {
  pessoaId: string
  quantidade: number
  beneficio?: Beneficio
  valorCentavos: number
}

export interface ProblemaDaLinha {
  pessoaId: string
  nome: string
  motivo: string
  bloqueia: boolean
}

/**
 * In centavos. A line above R$ 3.000,00 gets a warning that does not block; exactly 300_000 passes
 * without one.
 */
const TETO_DO_VALOR_NORMAL = 300_000

const temColuna = ({ colunas }: LayoutDeArquivo, qual: ColunaDoLayout['campo']): boolean =>
  colunas.some(({ campo }) => campo === qual)

export function linhasDoArquivo(layout: LayoutDeArquivo, pedido: PedidoDeArquivo): LinhaDoArquivo[] {
  const { sistema, cnpj, beneficio, razaoSocial: empresa } = pedido
  const operadoraTrecho = sistema && nomeDoSistema(sistema)
  return pedido.pessoas.flatMap(pessoa => {
    const { id: pessoaId, cpf, nome, matricula } = pessoa.func
    // `cpf` goes through cpfCompleto only when it has some digit, so an empty one stays empty and
    // doCpf can report it as missing.
    const linha: LinhaDoArquivo = {
      pessoaId,
      cpf: soDigitos(cpf) && cpfCompleto(cpf),
      nome,
      matricula,
      empresa,
      cnpj,
      beneficio,
      operadoraTrecho,
      cartao: cartaoDaFicha(pessoa.func, sistema),
      centroCusto: pessoa.postoNome,
      quantidade: pessoa.dias,
      valorCentavos: pessoa.carregarCentavos,
    }
    // Without a 'linha' column the person has a single line, with the days as quantity and the
    // whole load as value.
    if (!temColuna(layout, 'linha')) return linha
    // Each item replaces the person's quantity and value: 44 tickets at 500 centavos give
    // `quantidade` 44 and `valorCentavos` 22000. Someone with no items yields an empty array, so
    // they get no line here and nothing for the check to report.
    return pedido.itensDe(pessoa).map(({ nome, quantidade, valorUnitarioCentavos }) => ({
      ...linha,
      linha: nome,
      quantidade,
      valorCentavos: quantidade * valorUnitarioCentavos,
    }))
  })
}

/** Sem aspas nem separador, e sem o começo que a planilha executaria como fórmula. */
function textoSeguro(valor: unknown, { separador, codificacao }: LayoutDeArquivo): string {
  // Cells are written without quotes, so the separator has to leave the text: with ';', the name
  // 'Silva; Ana' would otherwise fill two columns.
  const texto = String(valor ?? '')
    .replaceAll(separador, ' ')
    .replace(/["“”]/g, ' ')
  // A line break inside a cell would split the record in two, so in UTF-8 each run of whitespace
  // or control characters becomes one space.
  const limpo = codificacao === 'utf-8' ? texto.normalize('NFC').replace(/[\s\p{Cc}]+/gu, ' ') : emLatin1(texto)
  // Only the start is stripped, spaces included: '=1+1' becomes '1+1' and ' -Ana' becomes 'Ana',
  // while 'Ana-Maria' keeps its hyphen.
  return limpo.replace(/^[\s=+\-@]+/, '').trim()
}

function valorDaColuna(
  coluna: ColunaDoLayout,
  linha: LinhaDoArquivo,
  layout: LayoutDeArquivo,
  competencia: Mes,
): string {
  switch (coluna.campo) {
    case 'cpf':
      return soDigitos(linha.cpf)
    case 'nome':
      return textoSeguro(linha.nome?.toUpperCase(), layout)
    case 'quantidade':
      return String(inteiroPositivo(linha.quantidade))
    case 'cnpj':
      return limparDocumento(linha.cnpj)
    case 'beneficio':
      return textoSeguro(linha.beneficio && layout.rotulosBeneficio?.[linha.beneficio], layout)
    case 'competencia':
      return mesBr(competencia)
    case 'fixo':
      return coluna.fixo ?? ''
    case 'valor': {
      const centavos = inteiroPositivo(linha.valorCentavos)
      // With `largura` 12, 1234 centavos become '000000001234'.
      if (layout.formatoValor === 'centavos-zeros') return String(centavos).padStart(coluna.largura ?? 0, '0')
      return decimalDosCentavos(centavos).replace('.', layout.formatoValor === 'reais-virgula' ? ',' : '.')
    }
    default:
      return textoSeguro(linha[coluna.campo], layout)
  }
}

/**
 * Whatever is not 'zero', a missing `preencherCom` included, is filled as text.
 */
const naLargura = (texto: string, { largura = 0, preencherCom }: ColunaDoLayout): string =>
  preencherCom === 'zero' ? campoN(texto, largura) : campoA(texto, largura)

export function escreverPlanilha(layout: LayoutDeArquivo, linhas: readonly LinhaDoArquivo[], competencia: Mes): string {
  // Headings and data go through the same function, so titles follow the same column order and
  // separator as the values.
  const registro = (textoDe: (coluna: ColunaDoLayout) => string) =>
    layout.estilo === 'posicional'
      ? layout.colunas.map(coluna => naLargura(textoDe(coluna), coluna)).join('')
      : layout.colunas.map(textoDe).join(layout.separador)
  return emLinhas([
    ...(layout.cabecalho ? [registro(({ titulo }) => titulo)] : []),
    ...linhas.map(linha => registro(coluna => valorDaColuna(coluna, linha, layout, competencia))),
  ])
}

/** Quem tem duas conduções tem duas linhas: o CPF só se repete entre pessoas diferentes. */
function doCpf(linha: LinhaDoArquivo, dono: LinhaDoArquivo): string | false {
  const cpf = soDigitos(linha.cpf)
  if (!cpf) return 'sem CPF cadastrado'
  if (!cpfValido(cpf)) return `CPF inválido (${cpf})`
  // `dono` is the first line seen with this CPF. The second person to use it gets the message,
  // naming the first; the first person's own line is not flagged.
  return dono.pessoaId !== linha.pessoaId && `CPF repetido (também em ${dono.nome})`
}

export function conferirLinhasDoLayout(linhas: readonly LinhaDoArquivo[], layout: LayoutDeArquivo): ProblemaDaLinha[] {
  const donos = new Map<string, LinhaDoArquivo>()
  return linhas.flatMap(linha => {
    const { pessoaId, valorCentavos, beneficio } = linha
    const cpf = soDigitos(linha.cpf)
    const nome = linha.nome?.trim()
    // Has to run before doCpf, so that the lookup below always finds an owner: the first line with
    // a CPF owns it. Lines without a CPF share the '' key, but doCpf returns 'sem CPF cadastrado'
    // before it compares owners.
    if (!donos.has(cpf)) donos.set(cpf, linha)
    // Testing the value as !(valor > 0) also blocks NaN, which a plain `<= 0` would let through.
    const bloqueios = soAsFrases([
      doCpf(linha, donos.get(cpf)!),
      !(valorCentavos > 0) && 'valor zerado — sem condução/valor configurado',
      !nome && 'sem nome',
      temColuna(layout, 'cartao') && !linha.cartao && 'este layout exige o número do cartão e ele não está cadastrado',
      temColuna(layout, 'cnpj') &&
        limparDocumento(linha.cnpj).length !== 14 &&
        'a empresa desta pessoa está sem CNPJ válido em Administração → Empresas — a planilha leva o CNPJ',
      temColuna(layout, 'beneficio') &&
        !(beneficio && layout.rotulosBeneficio?.[beneficio]) &&
        `a planilha "${layout.nome}" não sabe como a fornecedora chama este benefício (${beneficio ?? 'sem benefício'})`,
    ])
    const problemas = bloqueios.map(motivo => ({ motivo, bloqueia: true }))
    if (valorCentavos > TETO_DO_VALOR_NORMAL)
      problemas.push({
        motivo: `valor fora do normal (${decimalDosCentavos(valorCentavos)}) — confira antes de enviar`,
        bloqueia: false,
      })
    // `||` and not `??`: a name made only of spaces is '' after trim, and the CPF digits then
    // stand in for it.
    return problemas.map(problema => ({ pessoaId, nome: nome || cpf, ...problema }))
  })
}
