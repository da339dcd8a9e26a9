/*
 * Turns a cadastro value of unknown shape into one short line of text, alone or beside another
 * value. valorParaMostrar tests the kind of value in order and hands a map to doMapa, which calls
 * it back for simple fields. valorAoLadoDe renders both sides and adds detail only when two maps
 * read the same. The field name travels with the value, because it decides how a number or a
 * version of payment days is written.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { comVirgula } from '@/data/texto/numeros'
import type { VersaoDosDias } from '@/folha/parametros/diasDePagamento'
import { resumoDoDiaDePagamento } from '@/folha/parametros/versoesDosDias'
import { mesmoValor } from './comparar'

const VAZIO = 'vazio'
const NAO_CABE = '…'
/**
 * The name alone tells money from other numbers: salarioBaseCentavos matches, quantidade does not.
 */
const ehDinheiro = (campo: string) => /centavos|salario/i.test(campo)

/**
 * The order of `campos` decides, not the order in the map; 0 and false count as found.
 */
const primeiro = (mapa: Record<string, unknown>, ...campos: string[]): unknown =>
  campos.map(campo => mapa[campo]).find(valor => valor !== undefined && valor !== null && valor !== '')

function doMapa(mapa: Record<string, unknown>): string {
  const nome = primeiro(mapa, 'nome', 'apelido', 'descricao', 'municipio')
  if (nome !== undefined) return String(nome)
  // Dropping nested objects and lists keeps the call back to valorParaMostrar from going any
  // deeper.
  const simples = Object.entries(mapa).filter(
    ([, valor]) => valor !== null && valor !== undefined && valor !== '' && typeof valor !== 'object',
  )
  // Without a name, { uf: 'SP', ativo: true } reads "uf: SP · ativo: Sim".
  const textos = simples.slice(0, 3).map(([campo, valor]) => `${campo}: ${valorParaMostrar(valor, campo)}`)
  return textos.join(' · ') || NAO_CABE
}

/** Um valor de qualquer cadastro, como a equipe da plataforma o lê. */
export function valorParaMostrar(valor: unknown, campo = ''): string {
  if (valor === null || valor === undefined || valor === '') return VAZIO
  if (typeof valor === 'boolean') return valor ? 'Sim' : 'Não'
  if (typeof valor === 'number') return ehDinheiro(campo) ? `R$ ${formatarCentavosSemMoeda(valor)}` : comVirgula(valor)
  if (ehDiaIso(valor)) return diaBr(valor)
  if (Array.isArray(valor))
    return (
      valor
        .map(item => (ehMapa(item) ? String(primeiro(item, 'nome', 'postoNome', 'email') ?? NAO_CABE) : String(item)))
        .join(', ') || VAZIO
    )
  if (!ehMapa(valor)) return String(valor)
  // Sem nome, duas versões dos dias de pagamento só mostrariam o mês em que começam.
  return campo.startsWith('diasDePagamento.')
    ? resumoDoDiaDePagamento(valor as unknown as VersaoDosDias)
    : doMapa(valor)
}

/** Dois endereços da mesma cidade leem-se iguais: entre parênteses, o que um tem de diferente do outro. */
export function valorAoLadoDe(valor: unknown, outro: unknown, campo = ''): string {
  const texto = valorParaMostrar(valor, campo)
  if (!ehMapa(valor) || !ehMapa(outro) || texto !== valorParaMostrar(outro, campo)) return texto
  // Only filled parts of `valor` count: number 10 beside number 20, both in Santos, gives "Santos
  // (10)".
  const diferentes = Object.entries(valor).filter(([parte, dela]) => dela && !mesmoValor(outro[parte], dela))
  const partes = diferentes.map(([parte, dela]) => valorParaMostrar(dela, parte))
  return partes.length ? `${texto} (${partes.join(', ')})` : texto
}
