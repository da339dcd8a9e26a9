import { nomeNaTabela, type TabelaDeAcesso } from '../comum/acesso'
import { trechosMudados } from '../comum/anteriores'
import { chaveDeIgualdade, valorNoCampo } from '../comum/consulta'
import { ErroDaNuvem } from '../comum/erros'
import { campoDosItens } from './armazem/chaves'
import type { Mudanca } from './armazem/porta'

/** O tamanho do maior id. */
const MAIOR_VALOR = 400

/**
 * Os campos de cada coleção por que os registros se acham, e os que outros repetem. Um texto longo num deles copiava-se em
 * milhares, ou comparava-se com todos, com o servidor parado para as outras empresas.
 */
function camposCurtosDe<Ator>(tabela: TabelaDeAcesso<Ator>): ReadonlyMap<string, ReadonlySet<string>> {
  const regras = Object.entries(tabela)
  const curtos = new Map(regras.map(([nome, { indices = [] }]) => [nome, new Set(indices.flat())]))
  for (const [nome, { herda = [] }] of regras)
    for (const { de, por, valor } of herda) {
      curtos.get(nome)!.add(por)
      curtos.get(de)?.add(valor)
    }
  // O que um registro herda é o servidor que o escreve.
  for (const [nome, { herda = [] }] of regras) for (const { campo } of herda) curtos.get(nome)!.delete(campo)
  return curtos
}

const tamanhoDe = (valor: unknown): number => (typeof valor === 'string' ? valor : JSON.stringify(valor)).length

const compridosEm = (valores: readonly unknown[]): unknown[] =>
  valores.filter(valor => tamanhoDe(valor) > MAIOR_VALOR).map(chaveDeIgualdade)

/** Recusa o valor comprido que uma gravação traz a um destes campos, também para um dia que passou. O que já lá estava fica. */
export function recusaDosCompridos<Ator>(
  tabela: TabelaDeAcesso<Ator>,
): (ambiente: string, mudanca: Readonly<Mudanca>) => void {
  const curtos = camposCurtosDe(tabela)
  return (ambiente, { colecao, id, antes, depois }) => {
    if (!depois) return
    const passados = trechosMudados(antes ?? {}, depois)
    for (const curto of curtos.get(nomeNaTabela({ ambiente, colecao })) ?? []) {
      const daLista = campoDosItens(curto)
      const campo = daLista ?? curto
      const valoresDe = (valor: unknown) => (daLista ? [valor].flat() : [valor])
      const [era, ficou] = [antes ?? {}, depois].map(dados => valorNoCampo({ id, dados }, campo))
      for (const mudado of [{ era, ficou }, ...passados.filter(passado => passado.campo === campo)]) {
        const ja = new Set(compridosEm(valoresDe(mudado.era)))
        if (compridosEm(valoresDe(mudado.ficou)).every(comprido => ja.has(comprido))) continue
        const frase = `O campo "${campo}" é comprido demais.`
        throw new ErroDaNuvem('invalid-argument', frase, [{ mensagem: frase }])
      }
    }
  }
}
