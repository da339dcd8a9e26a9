import { ehDiaIso, montarDia } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { cnpjValido, cpfValido } from '@/data/texto/documento'
import { emFatias } from '@/data/trabalho/emFatias'
import { type ChaveDaPessoa, type LeituraDeBatidas, normalizarCpfOuPis } from './leituraDeBatidas'

const DATA_DA_671 = /^(\d{4}-\d{2}-\d{2})T(\d{2}):(\d{2}):(\d{2})([+-]\d{2})(\d{2})$/
const DATA_DA_1510 = /^(\d{2})(\d{2})(\d{4})(\d{2})(\d{2})$/

/** As posições como as portarias as contam: a partir de 1, com as duas pontas. */
const campo = (linha: string, de: number, ate: number): string => linha.slice(de - 1, ate)

function instanteDa671(texto: string): number {
  const [, dia, hora, minuto, segundo, horasDoFuso, minutosDoFuso] = DATA_DA_671.exec(texto)!
  if (!ehDiaIso(dia) || Number(hora) > 23) return Number.NaN
  return Date.parse(`${dia}T${hora}:${minuto}:${segundo}${horasDoFuso}:${minutosDoFuso}`)
}

function instanteDa1510(texto: string): number {
  const [dia = 0, mes = 0, ano = 0, hora = 0, minuto = 0] = DATA_DA_1510.exec(texto)!.slice(1).map(Number)
  const existe = ehDiaIso(montarDia(ano, mes, dia)) && hora <= 23 && minuto <= 59
  return existe ? +instanteNoFuso(ano, mes, dia, hora, minuto) : Number.NaN
}

/** Nos dois, a data começa na posição 11 e os doze algarismos da pessoa vêm logo depois. */
const LEIAUTES = [
  { leiaute: '671', registros: '37', data: DATA_DA_671, ate: 34, tipo: 'cpf', instante: instanteDa671 },
  { leiaute: '1510', registros: '3', data: DATA_DA_1510, ate: 22, tipo: 'pis', instante: instanteDa1510 },
] as const

/** Quem não tem PIS vem nesse campo com "9" e o CPF, ou com "8", os dez primeiros algarismos dele e um dígito à parte. */
function cpfNoLugarDoPis(pis: string): string | undefined {
  const [, marca, resto = ''] = /^([89])(\d{11})$/.exec(pis) ?? []
  if (marca !== '8') return resto || undefined
  return Array.from('0123456789', digito => resto.slice(0, 10) + digito).find(cpfValido)
}

function lerChave(texto: string, tipo: 'cpf' | 'pis'): ChaveDaPessoa | null {
  const cpf = tipo === 'pis' && cpfNoLugarDoPis(texto)
  const valor = cpf || normalizarCpfOuPis(texto)
  return valor ? { tipo: cpf ? 'cpf' : tipo, valor } : null
}

/** A marcação, ou o motivo de a recusar. */
function lerMarcacao(linha: string) {
  const achado = LEIAUTES.find(
    ({ registros, data, ate }) => registros.includes(linha[9]!) && data.test(campo(linha, 11, ate)),
  )
  if (!achado) return 'marcação num formato que não é o da Portaria 1510 nem o da 671'
  const { leiaute, ate, tipo, instante } = achado
  const ms = instante(campo(linha, 11, ate))
  if (Number.isNaN(ms)) return `data/hora "${campo(linha, 11, ate)}" não existe`
  const chave = lerChave(campo(linha, ate + 1, ate + 12), tipo)
  return chave ? { leiaute, ms, chaves: [chave] } : `${tipo.toUpperCase()} do empregado ilegível`
}

function lerEmpregador(linha: string): string | undefined {
  const documento = campo(linha, 12, 25).trim()
  const cpf = normalizarCpfOuPis(documento)
  if (linha[10] !== '2' && cnpjValido(documento)) return documento
  return cpf && cpfValido(cpf) ? cpf : undefined
}

function guardarNome(linha: string, nomes: Map<string, string>): void {
  const [de, tipo] = DATA_DA_671.test(campo(linha, 11, 34)) ? ([36, 'cpf'] as const) : ([24, 'pis'] as const)
  const chave = lerChave(campo(linha, de, de + 11), tipo)
  const nome = campo(linha, de + 12, de + 63).trim()
  if (chave && nome) nomes.set(chave.valor, nome)
}

function juntarLinha(linha: string, numero: number, leitura: LeituraDeBatidas): void {
  if (!linha) return
  const recusar = (motivo: string) => leitura.recusadas.push({ linha: numero, motivo, trecho: linha.slice(0, 60) })
  const registro = /^\d{9}(.)/.exec(linha)?.[1]
  if (!registro) recusar('não começa com o número sequencial (NSR) — não é linha de AFD')
  else if (registro === '3' || registro === '7') {
    const lida = lerMarcacao(linha)
    if (typeof lida === 'string') recusar(lida)
    else {
      leitura.batidas.push({ linha: numero, chaves: lida.chaves, ms: lida.ms, nsr: Number(campo(linha, 1, 9)) })
      leitura.leiaute = leitura.leiaute && leitura.leiaute !== lida.leiaute ? 'misto' : lida.leiaute
    }
  } else {
    leitura.ignoradas++
    if (registro === '1') leitura.empregador = lerEmpregador(linha) ?? leitura.empregador
    if (registro === '5') guardarNome(linha, leitura.nomes)
  }
}

/**
 * O que não serve vira uma linha recusada, e a leitura continua. Um mês de milhares de pessoas são centenas de milhares
 * de linhas: lidas de um fôlego, parariam a página por segundos.
 */
export async function lerAfd(texto: string): Promise<LeituraDeBatidas> {
  const leitura: LeituraDeBatidas = { origem: 'afd', batidas: [], recusadas: [], nomes: new Map(), ignoradas: 0 }
  await emFatias(texto.replace(/^\uFEFF/, '').split('\n'), (linha, i) => juntarLinha(linha.trimEnd(), i + 1, leitura))
  return leitura
}
