import { type Dia, ehDiaIso, montarDia, somarDias } from '@/data/calendario/dias'
import { type Celula, textoDaCelula } from '@/data/planilha/celula'
import { normalizarTexto } from '@/data/texto/basico'
import { ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import { MINUTOS_DO_DIA } from '@/escalas/jornada/horas'
import { type ChaveDaPessoa, type LeituraDeBatidas, normalizarCpfOuPis } from '../../afd/leituraDeBatidas'
import type { TipoDeBatida } from '../../tipos'
import { instanteDoDia } from '../periodoDoLote'
import { JORNADA_MAIS_LONGA_MIN, PLANTAO_MAIS_LONGO_MIN } from './tiposDasBatidas'

type Linha = readonly Celula[]

const COMECOS_DAS_COLUNAS = {
  data: ['data', 'dia', 'date'],
  cpf: ['cpf'],
  pis: ['pis', 'nis'],
  matricula: ['matricula', 'matr', 'chapa', 'registro', 'codigo', 'cracha'],
  nome: ['nome', 'colaborador', 'funcionario', 'empregado'],
}

export interface CabecalhoDaPlanilha extends Partial<Record<keyof typeof COMECOS_DAS_COLUNAS, number>> {
  linhaDoCabecalho: number
  data: number
  horarios: number[]
  /** O relógio do refeitório só tem a saída para o almoço e a volta. */
  soAlmoco: boolean
}

/** "Data de admissão", "Nome da empresa" e "Código do posto" também começam assim, e não são de uma batida nem de uma pessoa. */
const FALA_DE_OUTRA_COISA =
  /empresa|empregador|filial|estabelecimento|unidade|posto|cargo|funcao|departamento|depto|setor|lotacao|custo|escala|horario|mae|pai|adm|nasc|demis|deslig|resc|emis/

/** Há relógios que põem "Dia", com "Seg" ou "Ter", ao lado da coluna da data. */
const DIA_DA_SEMANA = /^((segunda|terca|quarta|quinta|sexta)(feira)?|sabado|domingo|seg|ter|qua|qui|sex|sab|dom)$/

const LINHAS_ATE_O_CABECALHO = 15
const DIZ_UMA_BATIDA =
  /^(\d+[ao]?)?((hora|horario|almoco|intervalo)(d[aeo])?)?(entrada|saida|retorno|volta|inicio|fim|termino|batida|marcacao)|^(ent|sai|e|s|hora|horario)\d*$/
/** "Entrada prevista" e "Saída antecipada" também trazem horas, mas ninguém as bateu. */
const DIZ_O_ALMOCO = /almoco|intervalo|refeicao/
const DIZ_UMA_CONTA = /previst|anteci|atras|total|saldo/
const SEM_CABECALHO =
  'não achei o cabeçalho: a planilha precisa das colunas Data, CPF (ou PIS ou Matrícula) e dos horários (Entrada, Saída…)'
const FORA_DE_ORDEM =
  'horários fora de ordem: a linha passaria de 20h de jornada (confira se alguma coluna é duração, e não batida)'

const soLetrasEAlgarismos = (valor: unknown): string => normalizarTexto(String(valor ?? '')).replace(/[^a-z\d]/g, '')
const emTexto = (celula: Celula = ''): string => textoDaCelula(celula).trim()

/** Sem os zeros da frente, que a planilha come. */
const normalizarMatricula = (valor: unknown): string | null => soLetrasEAlgarismos(valor).replace(/^0+/, '') || null

const NORMALIZAR_CHAVE: Record<ChaveDaPessoa['tipo'], (valor: unknown) => string | null> = {
  pis: normalizarCpfOuPis,
  cpf: normalizarCpfOuPis,
  matricula: normalizarMatricula,
}

/** As de uma linha da planilha, ou as de uma ficha. */
export const chavesLegiveis = (valorDe: (tipo: ChaveDaPessoa['tipo']) => unknown): ChaveDaPessoa[] =>
  (['pis', 'cpf', 'matricula'] as const).flatMap(tipo => {
    const valor = NORMALIZAR_CHAVE[tipo](valorDe(tipo))
    return valor ? { tipo, valor } : []
  })

/** Primeiro o título igual: "Dia" diz quando se trabalhou, ainda que "Data da importação" venha antes. */
function acharColuna(titulos: readonly string[], comecos: readonly string[]): number {
  const igual = comecos.map(comeco => titulos.indexOf(comeco)).find(coluna => coluna !== -1)
  const comecaPorUm = (titulo: string) => comecos.some(comeco => titulo.startsWith(comeco))
  return igual ?? titulos.findIndex(titulo => comecaPorUm(titulo) && !FALA_DE_OUTRA_COISA.test(titulo))
}

function acharCabecalhoDaPlanilha(linhas: readonly Linha[]): CabecalhoDaPlanilha | null {
  for (const [linhaDoCabecalho, linha] of linhas.slice(0, LINHAS_ATE_O_CABECALHO).entries()) {
    const titulos = linha.map(soLetrasEAlgarismos)
    const abaixo = linhas.slice(linhaDoCabecalho + 1, linhaDoCabecalho + 1 + LINHAS_ATE_O_CABECALHO)
    const semODaSemana = titulos.map((titulo, i) =>
      abaixo.some(celulas => DIA_DA_SEMANA.test(soLetrasEAlgarismos(celulas[i]))) ? '' : titulo,
    )
    const colunas: Partial<CabecalhoDaPlanilha> = Object.fromEntries(
      Object.entries(COMECOS_DAS_COLUNAS)
        .map(([nome, comecos]) => [nome, acharColuna(nome === 'data' ? semODaSemana : titulos, comecos)])
        .filter(([, coluna]) => coluna !== -1),
    )
    const horarios = titulos.flatMap((titulo, i) =>
      DIZ_UMA_BATIDA.test(titulo) && !DIZ_UMA_CONTA.test(titulo) ? i : [],
    )
    const { data, cpf, pis, matricula } = colunas
    if (data !== undefined && (cpf ?? pis ?? matricula) !== undefined && horarios.length)
      return {
        ...colunas,
        linhaDoCabecalho,
        data,
        horarios,
        soAlmoco: horarios.length === 2 && horarios.every(i => DIZ_O_ALMOCO.test(titulos[i]!)),
      }
  }
  return null
}

const DIA_ZERO_DAS_PLANILHAS = '1899-12-30'
const ehDiaDaPlanilha = (numero: number): boolean => numero > 20_000 && numero < 80_000

/** Vazio quando não se lê. */
export function lerDataDaPlanilha(celula: Celula = ''): Dia {
  if (typeof celula === 'number')
    return ehDiaDaPlanilha(celula) ? somarDias(DIA_ZERO_DAS_PLANILHAS, Math.floor(celula)) : ''
  const [, d, m, a] = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4}|\d{2})(?:\s|$)/.exec(celula.trim()) ?? []
  const dia = a ? montarDia(Number(a.padStart(4, '20')), Number(m), Number(d)) : celula.trim().slice(0, 10)
  return ehDiaIso(dia) ? dia : ''
}

/** Os minutos do dia; nulo na célula em branco, NaN na que não se lê. */
export function lerHorarioDaPlanilha(celula: Celula = ''): number | null {
  if (typeof celula === 'number') {
    const minutos = Math.round((celula % 1) * MINUTOS_DO_DIA)
    // De um 8 digitado, ou de um 8,5, a fração do dia diria meia-noite e meio-dia.
    const ehHora = (celula >= 0 && celula < 1) || ehDiaDaPlanilha(celula)
    return ehHora && minutos < MINUTOS_DO_DIA ? minutos : Number.NaN
  }
  if (!celula.trim()) return null
  // A célula de data e hora chega com o dia na frente.
  const [, hora, minuto] = /^(?:\d\d\/\d\d\/\d{4} )?([01]?\d|2[0-3]):([0-5]\d)(?::\d\d)?$/.exec(celula.trim()) ?? []
  return Number(hora) * 60 + Number(minuto)
}

/** Os instantes da linha, ou o motivo de a recusar. */
function instantesDaLinha(linha: Linha, cabecalho: CabecalhoDaPlanilha): number[] | string {
  const { data, horarios } = cabecalho
  const dia = lerDataDaPlanilha(linha[data])
  if (!dia) return `data "${linha[data] ?? ''}" ilegível (use dia/mês/ano)`
  const minutos: number[] = []
  for (const coluna of horarios) {
    let lido = lerHorarioDaPlanilha(linha[coluna])
    if (lido === null) continue
    if (Number.isNaN(lido)) return `horário "${linha[coluna]}" ilegível (use hh:mm)`
    while (lido < (minutos.at(-1) ?? 0)) lido += MINUTOS_DO_DIA
    minutos.push(lido)
  }
  const [primeiro = 0, ultimo = 0] = [minutos[0], minutos.at(-1)]
  const lugares = lugaresDaLinha(linha, cabecalho)
  // Da entrada à saída, pode ser um plantão de 24 horas: só se sabe depois de achar a escala da pessoa.
  const inteira = horarios.length % 2 === 0 && lugares[0] === 'Entrada' && lugares.at(-1) === 'Saída'
  if (ultimo - primeiro > (inteira ? PLANTAO_MAIS_LONGO_MIN : JORNADA_MAIS_LONGA_MIN)) return FORA_DE_ORDEM
  return minutos.map(m => +instanteDoDia(somarDias(dia, Math.floor(m / MINUTOS_DO_DIA)), m % MINUTOS_DO_DIA))
}

function lugarNaLinha(i: number, total: number): TipoDeBatida | undefined {
  if (total === ORDEM_DAS_BATIDAS.length) return ORDEM_DAS_BATIDAS[i]
  if (total > 1 && i === 0) return 'Entrada'
  return total > 1 && i === total - 1 ? 'Saída' : undefined
}

/** Colunas aos pares são uma entrada e uma saída: de quem se esqueceu de uma batida, sabe-se qual falta. */
function lugaresDaLinha(linha: Linha, { horarios, soAlmoco }: CabecalhoDaPlanilha): (TipoDeBatida | undefined)[] {
  const colunas = horarios.flatMap((coluna, i) => (emTexto(linha[coluna]) ? i : []))
  if (soAlmoco) return colunas.map(coluna => (coluna ? 'Retorno Almoço' : 'Saída Almoço'))
  const ultima = colunas.length - 1
  const aosPares = horarios.length % 2 === 0
  // Uma batida por linha: o lugar dela é o que tem entre todas as colunas.
  if (ultima === 0 && (!aosPares || horarios.length === ORDEM_DAS_BATIDAS.length))
    return [lugarNaLinha(colunas[0]!, horarios.length)]
  if (!aosPares) return colunas.map((_, i) => lugarNaLinha(i, colunas.length))
  // Quem saiu e voltou no mesmo dia entra outra vez: sem a entrada, a segunda saída deixaria o dia sem horas.
  if (colunas.length > ORDEM_DAS_BATIDAS.length)
    return colunas.map(coluna => ORDEM_DAS_BATIDAS[coluna] ?? (coluna % 2 ? 'Saída' : 'Entrada'))
  return colunas.map((coluna, i) => {
    if (coluna % 2 === 0) return i === 0 ? 'Entrada' : 'Retorno Almoço'
    return i === ultima ? 'Saída' : 'Saída Almoço'
  })
}

export function lerPlanilhaDeBatidas(linhas: readonly Linha[]): LeituraDeBatidas {
  const lido: LeituraDeBatidas = { origem: 'planilha', batidas: [], recusadas: [], nomes: new Map(), ignoradas: 0 }
  const cabecalho = acharCabecalhoDaPlanilha(linhas)
  if (!cabecalho) return { ...lido, recusadas: [{ linha: 1, motivo: SEM_CABECALHO, trecho: '' }] }
  lido.ignoradas = cabecalho.linhaDoCabecalho + 1
  for (const [i, celulas] of linhas.entries()) {
    if (i <= cabecalho.linhaDoCabecalho || !celulas.some(celula => emTexto(celula))) continue
    const linha = i + 1
    const chaves = chavesLegiveis(tipo => celulas[cabecalho[tipo] ?? -1])
    const nome = emTexto(celulas[cabecalho.nome ?? -1])
    if (chaves[0] && nome) lido.nomes.set(chaves[0].valor, nome)
    const instantes = chaves.length ? instantesDaLinha(celulas, cabecalho) : 'sem CPF, PIS ou matrícula legível'
    if (typeof instantes === 'string')
      lido.recusadas.push({ linha, motivo: instantes, trecho: celulas.slice(0, 8).join(' | ').slice(0, 80) })
    else if (!instantes.length) lido.ignoradas++
    else {
      const lugares = lugaresDaLinha(celulas, cabecalho)
      const grupo = instantes.length > 1 ? `L${linha}` : undefined
      for (const [i, ms] of instantes.entries())
        lido.batidas.push({ linha, chaves, ms, grupo, lugar: lugares[i], nome })
    }
  }
  return lido
}
