import { type Dia, ehDiaIso, montarDia, somarDias } from '@/data/calendario/dias'
import { MESES_CURTOS } from '@/data/calendario/textos'
import { ufValida } from '@/data/endereco/ufs'
import { centavosDaCelula } from '@/data/planilha/celula'
import { soDigitos } from '@/data/texto/basico'
import { mascaraDeCep } from '@/data/texto/cep'
import { cpfValido, formatarCpf } from '@/data/texto/documento'
import { ehTelefoneDeFora, mascaraDeTelefone } from '@/data/texto/telefone'
import { textoLimpo } from '../empresas/textoDeFora'
import { lerVinculo } from '../vinculo'

// O Excel lê anos de dois dígitos assim: até 29 são deste século.
const anoInteiro = (ano: string) => (ano.length === 4 ? Number(ano) : Number(ano) + (Number(ano) < 30 ? 2000 : 1900))

const FORMAS_DO_DIA: readonly RegExp[] = [
  /^(?<ano>\d{4})-(?<mes>\d{2})-(?<dia>\d{2})(?!\d)/,
  /^(?<dia>\d{1,2})[/.-](?<mes>\d{1,2})[/.-](?<ano>\d{4}|\d{2})(?!\d)/,
  /^(?<dia>\d{1,2})(?:[/. -]| de )(?<mes>[a-z]{3})[a-zç]*\.?(?:[/. -]| de )(?<ano>\d{4}|\d{2})(?!\d)/i,
  // De um programa que grava só os números, com o zero da frente perdido ou não.
  /^(?<dia>\d{1,2})(?<mes>\d{2})(?<ano>\d{4})$/,
]

/** O número que a planilha guarda quando a célula de uma data perdeu o formato. */
const diaDoNumero = (texto: string): Dia => (/^[1-6]\d{4}$/.test(texto) ? somarDias('1899-12-30', Number(texto)) : '')

/** O dia de "5/3/2024", "05.03.24", "5 mar 2024" ou "2024-03-05"; "" quando ele não existe. */
export function diaDaCelula(texto: string): Dia {
  const partes = FORMAS_DO_DIA.map(forma => forma.exec(texto)?.groups).find(Boolean)
  if (!partes) return diaDoNumero(texto)
  const { dia, mes = '', ano = '' } = partes
  const numeroDoMes = Number(mes) || MESES_CURTOS.indexOf(mes.toLowerCase()) + 1
  const lido = montarDia(anoInteiro(ano), numeroDoMes, Number(dia))
  return ehDiaIso(lido) ? lido : ''
}

/** "HH:MM" de "6:00", "06:00:00" ou "6h30". */
export function horaDaCelula(texto: string): string {
  const [, hora = '', minuto = '00'] = /^(\d{1,2})(?:[:h](\d{2})?)(?::\d{2})?$/i.exec(texto) ?? []
  return hora && Number(hora) < 24 && Number(minuto) < 60 ? `${hora.padStart(2, '0')}:${minuto}` : ''
}

/**
 * Os números do CPF, com os zeros da frente que a planilha perdeu. É por eles que uma linha encontra a ficha da pessoa;
 * zeros no lugar de um CPF que ninguém sabe não são de ninguém.
 */
export function numerosDoCpf(texto: unknown): string {
  const digitos = soDigitos(String(texto ?? ''))
  const inteiro = digitos.padStart(11, '0')
  if (/^0*$/.test(digitos)) return ''
  return digitos.length >= 8 && cpfValido(inteiro) ? inteiro : digitos
}

function cpfDaCelula(texto: string): string {
  const numeros = numerosDoCpf(texto)
  return numeros.length === 11 ? formatarCpf(numeros) : numeros && texto
}

function telefoneDaCelula(texto: string): string {
  if (ehTelefoneDeFora(texto)) return texto
  const digitos = soDigitos(texto).replace(/^55(?=\d{10,11}$)/, '')
  return digitos.length === 10 || digitos.length === 11 ? mascaraDeTelefone(digitos) : texto
}

function cepDaCelula(texto: string): string {
  const digitos = soDigitos(texto)
  return digitos.length === 7 || digitos.length === 8 ? mascaraDeCep(digitos.padStart(8, '0')) : texto
}

/** De um ano de trabalho só: o saldo de vários juntos não diz de quais. */
const diasDaCelula = (texto: string) => (/^([12]?\d|30)$/.test(texto) ? texto : '')

const codigoDoBanco = (texto: string) => /^\d{1,3}(?!\d)/.exec(texto)?.[0].padStart(3, '0') ?? texto

interface DefinicaoDoCampo {
  rotulo: string
  /** O que vai no modelo de planilha; sem ele, o campo não está no modelo. */
  exemplo?: string
  /** O valor da ficha, ou vazio quando a célula não diz um. */
  ler?: (celula: string) => string | number
  /** Para o que entra na ficha como está, mas merece um aviso antes. */
  confere?: (celula: string) => boolean
}

const definir = <C extends string>(campos: Record<C, DefinicaoDoCampo>): Record<C, DefinicaoDoCampo> => campos

export const CAMPOS_DA_PLANILHA = definir({
  nome: { rotulo: 'Nome', exemplo: 'Maria Aparecida da Silva' },
  cpf: {
    rotulo: 'CPF',
    exemplo: '529.982.247-25',
    ler: cpfDaCelula,
    confere: celula => cpfValido(numerosDoCpf(celula)),
  },
  rg: { rotulo: 'RG', exemplo: '12.345.678-9' },
  pis: { rotulo: 'PIS', exemplo: '120.12345.67-8' },
  matricula: { rotulo: 'Matrícula', exemplo: '00123' },
  cargo: { rotulo: 'Cargo', exemplo: 'Vigilante' },
  setor: { rotulo: 'Setor', exemplo: 'OPERACIONAL' },
  admissao: { rotulo: 'Admissão', exemplo: '01/03/2024', ler: diaDaCelula },
  feriasEmAbertoDesde: { rotulo: 'Férias em aberto desde', exemplo: '01/03/2025', ler: diaDaCelula },
  diasDeFeriasEmAberto: { rotulo: 'Dias de férias em aberto', exemplo: '20', ler: diasDaCelula },
  dataNasc: { rotulo: 'Data de nascimento', exemplo: '25/12/1981', ler: diaDaCelula },
  salario: { rotulo: 'Salário', exemplo: '2.150,00', ler: celula => Math.max(0, centavosDaCelula(celula)) },
  tel: { rotulo: 'Telefone', exemplo: '(21) 99876-5432', ler: telefoneDaCelula },
  email: { rotulo: 'E-mail', exemplo: 'maria@exemplo.com.br', ler: celula => celula.toLowerCase() },
  nomeMae: { rotulo: 'Nome da mãe', exemplo: 'Ana Maria da Silva' },
  cep: { rotulo: 'CEP', exemplo: '20040-002', ler: cepDaCelula },
  logradouro: { rotulo: 'Endereço', exemplo: 'Rua da Quitanda, 50' },
  bairro: { rotulo: 'Bairro', exemplo: 'Centro' },
  cidade: { rotulo: 'Cidade', exemplo: 'Rio de Janeiro' },
  // "Paraná" cortado em duas letras viraria o Pará.
  uf: { rotulo: 'UF', exemplo: 'RJ', ler: celula => ufValida(/^\p{L}{2}(?!\p{L})/u.exec(celula)?.[0]) },
  banco: { rotulo: 'Banco', exemplo: '001', ler: codigoDoBanco },
  agencia: { rotulo: 'Agência', exemplo: '1234' },
  conta: { rotulo: 'Conta', exemplo: '12345-6' },
  empresa: { rotulo: 'Empresa' },
  vinculo: { rotulo: 'Vínculo', ler: lerVinculo },
  horaEntrada: { rotulo: 'Horário de entrada', ler: horaDaCelula },
})

export type CampoDaPlanilha = keyof typeof CAMPOS_DA_PLANILHA

export const camposDaPlanilha = Object.keys(CAMPOS_DA_PLANILHA) as CampoDaPlanilha[]

/** O valor de uma célula como a ficha o guarda; vazio ou 0 quando ela não diz nada que sirva. */
export function valorDaCelula(campo: CampoDaPlanilha, celula: string): string | number {
  const limpa = textoLimpo(celula)
  return limpa && (CAMPOS_DA_PLANILHA[campo].ler?.(limpa) ?? limpa)
}

export function celulaConfere(campo: CampoDaPlanilha, celula: string): boolean {
  const { confere } = CAMPOS_DA_PLANILHA[campo]
  return confere ? confere(celula) : Boolean(valorDaCelula(campo, celula))
}

/** As duas linhas do modelo: os títulos e uma pessoa que mostra como cada valor se escreve. */
export function planilhaDeExemplo(): [titulos: string[], pessoa: string[]] {
  const doModelo = Object.values(CAMPOS_DA_PLANILHA).filter(({ exemplo }) => exemplo)
  return [doModelo.map(({ rotulo }) => rotulo), doModelo.map(({ exemplo = '' }) => exemplo)]
}
