/*
 * Replaces the single ISS item of a contract's withholdings with one built from the rate of each
 * city where the billed posts are. comIssDeCadaCidade resolves a city and rate per post, decides
 * whether the split applies, shares the gross among the posts and rebuilds the totals. When the
 * split does not apply, the withholdings it received come back unchanged. When a rate is missing,
 * the result may instead carry a block or a note to check before issuing.
 */
import type { Empresa } from '@/cadastro/tipos'
import { ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ratearPorPeso } from '@/data/empresa/ratearPorPeso'
import { naData } from '@/data/passado/passado'
import { comInicialMaiuscula, emLista, normalizarTexto } from '@/data/texto/basico'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { Posto } from '@/escalas/tipos'
import { municipioDaPrestacao } from '../../fiscal/municipioDaPrestacao'
import { municipioComUf } from '../../fiscal/municipios'
import { regimeDaEmpresa } from '../../fiscal/regimeDaEmpresa'
import { servicoFiscalDoContrato } from '../../fiscal/servicoFiscalDoContrato'
import { aliquotaDoIssDaNota } from '../../notas/aliquotas'
import type { Contrato } from '../../tipos'
import { itemSobre, type RetencoesDoContrato } from '../calcularRetencoes'
import { parteDe, retencoesDosItens } from '../contas'
import type { ContextoDaLei } from './fatosDaNota'
import { queDizemACidade } from './localDaPrestacao'

interface NotaEmCidades {
  competencia?: Mes
  /** Os que ela cobra. */
  postos: readonly Posto[]
  /** De cada um, se se sabe; senão, partes iguais. */
  valorDoPosto?: ReadonlyMap<string, number>
}

interface Contexto extends Pick<ContextoDaLei, 'centralLigada' | 'config' | 'empresa' | 'cliente'> {
  contrato: Contrato
  postosDoContrato: readonly Posto[]
}

export type ComIssDeCadaCidade = RetencoesDoContrato & { issPorConferir?: string }

/**
 * Gives a list of one or none, so that flatMap drops the posts whose city cannot be read. A city
 * that was read but matched no municipality stays, under the text as read.
 */
function cidadeDoPosto(posto: Posto, { config, contrato, empresa, cliente }: Contexto) {
  if (!config) return []
  const servico = servicoFiscalDoContrato(contrato, config, posto.id)
  // Only this post's addresses go on, or another post's address could decide its city.
  const enderecos = contrato.enderecos?.filter(({ postoId }) => postoId === posto.id)
  const lugar = { posto, contrato: { ...contrato, enderecos }, empresa, cliente, config }
  const { municipio, lido } = municipioDaPrestacao({ ...lugar, servico })
  const { pct } = aliquotaDoIssDaNota({ municipio, itemLc116: servico?.itemLc116, servico })
  return lido ? [{ posto, pct, nome: municipio ? municipioComUf(municipio) : lido }] : []
}

/**
 * The regime is the one in force on the last day of the billed month; without a valid month, the
 * record is used as it stands. An unknown regime counts as not Simples.
 */
function ehDoSimples(empresa: Empresa | null, competencia: Mes | undefined): boolean {
  const regime = regimeDaEmpresa(empresa && ehMes(competencia) ? naData(empresa, ultimoDiaDoMes(competencia)) : empresa)
  return !!regime && regime.opSimpNac !== 1
}

const distintas = <C extends { nome: string }>(cidades: readonly C[]): C[] => [
  ...new Map(cidades.map(cidade => [normalizarTexto(cidade.nome), cidade])).values(),
]

/** Escrita num posto com o estado, e noutro sem ele, a cidade é a mesma. */
function saoVarias(cidades: readonly { nome: string }[]): boolean {
  // Sorting puts the bare name ahead of the one with a state: `niteroi` and `niteroi/rj` count as
  // one city, while `mage/rj` and `niteroi/rj` are several.
  const nomes = cidades.map(({ nome }) => normalizarTexto(nome)).sort()
  return nomes.some(nome => nome !== nomes[0] && !nome.startsWith(`${nomes[0]}/`))
}

/**
 * O contrato só diz uma alíquota do ISS: com postos em várias cidades, ela é a de uma delas, e as outras têm a sua. Se não diz
 * nenhuma, vale a da cidade, também quando é só uma. No Simples, a alíquota é a da empresa, em qualquer cidade.
 */
export function comIssDeCadaCidade(
  doContrato: RetencoesDoContrato,
  { competencia, postos, valorDoPosto }: NotaEmCidades,
  contexto: Contexto,
): ComIssDeCadaCidade {
  const { gravadas } = doContrato
  const iss = gravadas?.itens.find(({ id }) => id === 'iss')
  if (!gravadas || !iss || ehDoSimples(contexto.empresa, competencia)) return doContrato
  const deCada = (lista: readonly Posto[]) =>
    queDizemACidade(lista, competencia).flatMap(posto => cidadeDoPosto(posto, contexto))
  const doServico = distintas(deCada(contexto.postosDoContrato))
  // Repeated cities stay in this list, because each post brings its own share of the gross.
  const daNota = deCada(postos)
  const ninguemADisse = contexto.contrato.retencoes?.issPct === undefined
  if (!(saoVarias(doServico) || ninguemADisse) || !daNota.length) return doContrato

  const dona = doServico.find(({ pct }) => pct === iss.pct)
  const aUsada = `a ${ninguemADisse ? 'máxima' : 'do contrato'} (${percentualEmTexto(iss.pct)})`
  const semAliquota = distintas(daNota.filter(({ pct }) => pct === null)).map(({ nome }) => nome)
  if (semAliquota.length) {
    if (contexto.centralLigada) return doContrato
    const falta = `falta a alíquota do ISS de ${emLista(semAliquota)} em Configuração fiscal → Municípios`
    return dona
      ? {
          ...doContrato,
          gravadas: null,
          bloqueio: `${comInicialMaiuscula(falta)}: ${aUsada} é a de ${dona.nome}.`,
        }
      : { ...doContrato, issPorConferir: `${falta}: vale ${aUsada} — confira antes de emitir` }
  }
  // A contract rate that belongs to none of the cities is kept as agreed. From here on no billed
  // city has a null rate, which is what makes `pct!` below valid.
  if (!(dona || ninguemADisse) || daNota.every(({ pct }) => pct === iss.pct)) return doContrato

  const valores = ratearPorPeso(
    daNota.map(({ posto }) => ({ peso: valorDoPosto?.get(posto.id) ?? 1 })),
    gravadas.brutoCentavos,
  )
  const cidades = distintas(daNota).map(({ nome, pct }) => {
    const baseCentavos = valores.reduce((soma, valor, i) => soma + (daNota[i]!.nome === nome ? valor : 0), 0)
    return { nome, pct: pct!, baseCentavos }
  })
  // Two posts of equal weight on 1,000,000 cents, at 2% and 5%, give 10,000 + 25,000 = 35,000;
  // over a base of 1,000,000 the rate shown is 3.5%.
  const valorCentavos = cidades.reduce((soma, { baseCentavos, pct }) => soma + parteDe(baseCentavos, pct), 0)
  const pct = cidades.length === 1 ? cidades[0]!.pct : Math.round((valorCentavos * 10_000) / iss.baseCentavos) / 100
  const explicacao = `Pela alíquota de cada cidade: ${emLista(cidades.map(um => `${um.nome} ${percentualEmTexto(um.pct)}`))}.`
  // The sum of the cities overrides the item's own amount, since the rate shown is rounded to two
  // decimals and could give other cents.
  const daCidade = {
    ...itemSobre('iss', `ISS retido (${percentualEmTexto(pct)})`, iss.baseCentavos, pct, explicacao),
    valorCentavos,
  }
  return {
    ...doContrato,
    gravadas: retencoesDosItens(
      gravadas.brutoCentavos,
      gravadas.itens.map(item => (item === iss ? daCidade : item)),
    ),
  }
}
