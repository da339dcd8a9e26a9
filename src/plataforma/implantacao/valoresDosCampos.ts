import { diaDaCelula, horaDaCelula } from '@/cadastro/importacao/camposDaPlanilha'
import { telefoneGuardado } from '@/comunicacao/conversas/telefone'
import { ehMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { ufPeloNome, ufValida } from '@/data/endereco/ufs'
import { centavosDaCelula, textoDaCelula } from '@/data/planilha/celula'
import { soDigitos } from '@/data/texto/basico'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { conferirDocumento, limparDocumento } from '@/data/texto/documento'
import { emailValido, lerEmails } from '@/data/texto/email'
import { ehTelefoneDeFora, numeroComPais } from '@/data/texto/telefone'
import { EMPRESAS_DO_GRUPO } from './perguntas/daEmpresa'
import type { CampoDaPergunta, TipoDeCampo, Valores, ValorGravado } from './tipos'

/** Os ids dos itens das listas; os das empresas são as chaves das respostas por empresa. */
export const FORMA_DO_ID = /^[a-z0-9]{1,20}$/

export const MAXIMO_DO_TEXTO = 200
export const MAXIMO_DO_TEXTO_LONGO = 2_000

/** O número de "R$ 1.234,50", "12%" ou "1.5": o ponto só separa milhares quando há vírgula. */
export function lerNumero(entrada: unknown): number | null {
  if (typeof entrada === 'number') return Number.isFinite(entrada) ? entrada : null
  if (typeof entrada !== 'string') return null
  const escrito = entrada
    .trim()
    .replace(/^R\$\s*/i, '')
    .replace(/\s/g, '')
    .replace(/%$/, '')
  const texto = escrito.includes(',') ? escrito.replaceAll('.', '').replace(',', '.') : escrito
  if (!/^-?\d+(\.\d+)?$/.test(texto)) return null
  // Somar zero tira o sinal de um "-0".
  const numero = Number(texto) + 0
  return Number.isFinite(numero) ? numero : null
}

const A_AMERICANA = /,.*\.|^(R\$)?-?\d{1,3},\d{3}$/i
const PONTO_DE_MILHAR = /\.(?=\d{3}(?!\d))/g

/** Um salário de "1.500" é de mil e quinhentos reais; "1,500" tanto pode ser isso como um e meio, e ninguém adivinha. */
function lerCentavos(texto: string): number | null {
  const escrito = texto.replace(/\s/g, '')
  if (A_AMERICANA.test(escrito)) return null
  const reais = lerNumero(escrito.includes(',') ? escrito : escrito.replace(PONTO_DE_MILHAR, ''))
  const centavos = reais === null ? null : centavosDaCelula(reais)
  return Number.isSafeInteger(centavos) ? centavos : null
}

/** O mês de "3/2025" ou "2025-03". A planilha troca "03/2025" pelo primeiro dia dele. */
function lerMes(texto: string): string {
  const [, mes = '', ano = ''] = /^(?:01\/)?(\d{1,2})\/(\d{4})$/.exec(texto) ?? []
  const lido = ano ? `${ano}-${mes.padStart(2, '0')}` : texto
  return ehMes(lido) ? lido : ''
}

/** Quem digita o ano aos poucos passa pelo ano 2 e pelo ano 20. */
function lerDia(texto: string): string {
  const dia = diaDaCelula(texto)
  return dia >= '1900' && dia < '2100' ? dia : ''
}

function lerTelefone(texto: string): string {
  if (ehTelefoneDeFora(texto)) return telefoneGuardado(texto)
  const digitos = numeroComPais(texto).slice(2)
  return /^[1-9]{2}\d{8,9}$/.test(digitos) ? digitos : ''
}

export type ValorVerificado = { ok: true; valor?: ValorGravado } | { ok: false; erro: string }

const recusar = (erro: string): ValorVerificado => ({ ok: false, erro })
const aceitarOu = (valor: ValorGravado | null, erro: string): ValorVerificado =>
  valor === null || valor === '' ? recusar(erro) : { ok: true, valor }

function naFaixa(campo: CampoDaPergunta, numero: number | null, erro: string): ValorVerificado {
  const [menor, maior] = campo.entre ?? [Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY]
  if (numero === null || (numero >= menor && numero <= maior)) return aceitarOu(numero, erro)
  return recusar(`Use um valor de ${respostaParaTexto(campo, menor)} a ${respostaParaTexto(campo, maior)}.`)
}

function documento(texto: string, tipo: 'PF' | 'PJ'): ValorVerificado {
  const erro = conferirDocumento(texto, tipo)
  return erro ? recusar(erro) : { ok: true, valor: limparDocumento(texto) }
}

function lerDigitos(texto: string, tamanho: number | undefined): ValorVerificado {
  const digitos = soDigitos(texto)
  if (!digitos || /\p{L}/u.test(texto)) return recusar('Escreva só os números.')
  return tamanho && digitos.length !== tamanho ? recusar(`São ${tamanho} números.`) : { ok: true, valor: digitos }
}

function variosEmails(texto: string): ValorVerificado {
  const { emails, tortos } = lerEmails(texto)
  return tortos.length ? recusar(`Confira este e-mail: ${tortos[0]}`) : { ok: true, valor: emails }
}

const escolhido = (texto: string, erro: string) => aceitarOu(FORMA_DO_ID.test(texto) ? texto : null, erro)

const VERIFICAR: Record<TipoDeCampo, (texto: string, campo: CampoDaPergunta) => ValorVerificado> = {
  texto: texto => ({ ok: true, valor: texto.replace(/\s+/g, ' ') }),
  textoLongo: texto => ({ ok: true, valor: texto }),
  simNao: texto =>
    texto === 'sim' || texto === 'nao' ? { ok: true, valor: texto === 'sim' } : recusar('Escolha Sim ou Não.'),
  escolha: (texto, { opcoes = [] }) =>
    aceitarOu(opcoes.some(({ valor }) => valor === texto) ? texto : null, 'Escolha uma das opções.'),
  uf: texto => aceitarOu(ufValida(texto) || ufPeloNome(texto), 'Escolha o estado.'),
  empresa: texto => escolhido(texto, 'Escolha uma das empresas do grupo.'),
  itemDaLista: texto => escolhido(texto, 'Escolha um item da lista.'),
  dinheiro: (texto, campo) =>
    naFaixa(campo, lerCentavos(texto), 'Escreva o valor em reais, com os centavos depois da vírgula: 1.500,00.'),
  cnpj: texto => documento(texto, 'PJ'),
  cpf: texto => documento(texto, 'PF'),
  cep: texto => aceitarOu(soDigitos(texto).length === 8 ? soDigitos(texto) : null, 'O CEP tem 8 números.'),
  telefone: texto => aceitarOu(lerTelefone(texto), 'Escreva o telefone com o DDD: (21) 99999-0000.'),
  digitos: (texto, { tamanho }) => lerDigitos(texto, tamanho),
  email: texto => aceitarOu(emailValido(texto) ? texto.toLowerCase() : null, 'Confira o e-mail.'),
  emails: variosEmails,
  data: texto => aceitarOu(lerDia(texto), 'Confira a data: dia, mês e ano.'),
  mes: texto => aceitarOu(lerMes(texto), 'Escreva o mês e o ano: 03/2026.'),
  hora: texto => aceitarOu(horaDaCelula(texto), 'Escreva a hora e os minutos: 07:00.'),
  inteiro: (texto, campo) => {
    const numero = lerNumero(texto)
    return naFaixa(campo, Number.isSafeInteger(numero) ? numero : null, 'Escreva um número inteiro.')
  },
  percentual: (texto, campo) => naFaixa(campo, lerNumero(texto), 'Escreva um número, como 2,5.'),
}

/** Os que estragam um papel ou um arquivo; a quebra de linha fica. */
const CONTROLES = /[^\P{Cc}\n\t]/gu

/** Confere o que se digitou num campo e o passa à forma em que fica guardado; sem `valor`, o campo está vazio. */
export function verificarValorDoCampo(campo: CampoDaPergunta, bruto: unknown): ValorVerificado {
  if (bruto === undefined || bruto === null) return { ok: true }
  if (typeof bruto !== 'string' && !Number.isFinite(bruto)) return recusar('Resposta em formato errado.')
  const texto = textoDaCelula(bruto as string | number)
    .replace(CONTROLES, '')
    .trim()
  const doTipo = campo.tipo === 'textoLongo' || campo.tipo === 'emails' ? MAXIMO_DO_TEXTO_LONGO : MAXIMO_DO_TEXTO
  const maximo = campo.max ?? doTipo
  if (texto.length > maximo) return recusar(`No máximo ${maximo.toLocaleString('pt-BR')} caracteres.`)
  return texto ? VERIFICAR[campo.tipo](texto, campo) : { ok: true }
}

/** O valor guardado como se digita. */
export function respostaParaTexto({ tipo }: Pick<CampoDaPergunta, 'tipo'>, valor: unknown): string {
  if (valor === null || valor === undefined) return ''
  if (Array.isArray(valor)) return valor.join(', ')
  if (typeof valor === 'boolean') return valor ? 'sim' : 'nao'
  if (tipo === 'mes' && ehMes(valor)) return mesBr(valor)
  if (typeof valor !== 'number') return String(valor)
  return tipo === 'dinheiro' ? formatarCentavosSemMoeda(valor) : textoDaCelula(valor)
}

/** A condição do campo vale para estes valores, digitados ou guardados. */
export function campoVisivel({ mostrarSe }: CampoDaPergunta, valores: Valores): boolean {
  if (!mostrarSe) return true
  return mostrarSe.em.includes(respostaParaTexto({ tipo: 'texto' }, valores[mostrarSe.campo]).trim())
}

export const semValor = (valor: unknown): boolean => respostaParaTexto({ tipo: 'texto' }, valor).trim() === ''

/** Os ids dos itens de uma lista, pela pergunta; nada, quando não se conhece a lista. */
export type ItensDaLista = (perguntaId: string) => { has: (id: string) => boolean } | undefined

/** A pergunta de que o campo escolhe um item. */
export const listaCitada = ({ tipo, lista }: CampoDaPergunta): string | undefined =>
  tipo === 'empresa' ? EMPRESAS_DO_GRUPO : lista

function citaQuemSaiu(campo: CampoDaPergunta, valores: Valores, itensDe: ItensDaLista): boolean {
  const lista = listaCitada(campo)
  return !!lista && itensDe(lista)?.has(String(valores[campo.id])) === false
}

/** Os obrigatórios à vista que ninguém preencheu, ou que citam o que deixou de existir. */
export const camposQueFaltam = (
  campos: readonly CampoDaPergunta[],
  valores: Valores,
  itensDe: ItensDaLista = () => undefined,
): CampoDaPergunta[] =>
  campos.filter(
    campo =>
      campo.obrigatorio &&
      campoVisivel(campo, valores) &&
      (semValor(valores[campo.id]) || citaQuemSaiu(campo, valores, itensDe)),
  )
