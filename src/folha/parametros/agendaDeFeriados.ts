/*
 * Places the holiday catalogue and the company's own agenda side by side for each city where it
 * has active posts, and helps turn dates into agenda entries. The places are gathered first, and
 * both the yearly agenda and the warnings about days off are then worked out from that list.
 * Holidays are compared by the date they fall on in a given year and by the place they cover, not
 * by name. Names matter just when deciding whether a yearly date moves with Easter.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { localDoPosto } from '@/data/calendario/calendarioDoPosto'
import {
  CATALOGO_DE_FERIADOS,
  type DiaDoFeriado,
  type FeriadoDefinido,
  type FeriadoDoCatalogo,
} from '@/data/calendario/catalogoDeFeriados'
import type { Dia } from '@/data/calendario/dias'
import {
  diaDoFeriadoNoAno,
  type FeriadoColocado,
  feriadosDoAno,
  feriadosDoLugarNoAno,
  type Local,
  valeNoLugar,
} from '@/data/calendario/feriados'
import { CAPITAIS, ufValida } from '@/data/endereco/ufs'
import { compararTexto, emLista, paraComparar } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'

export interface LugarDoAmbiente extends Local {
  postos: number
  padrao: boolean
}

/**
 * Identifies a city by its comparable form, so two spellings that reduce to the same text share
 * one entry.
 */
export const chaveDoLugar = ({ uf, municipio }: Local): string => `${uf}/${paraComparar(municipio)}`

export function lugaresDosPostos(
  postos: readonly Pick<Posto, 'status' | 'uf' | 'municipio'>[],
  parametros: Pick<ParametrosDoDp, 'localPadrao'>,
): LugarDoAmbiente[] {
  const lugares = new Map<string, LugarDoAmbiente>()
  const padrao = localDoPosto(null, parametros)
  const contar = ({ uf, municipio }: Local, quantos: number) => {
    const chave = chaveDoLugar({ uf, municipio })
    // The first spelling found for a city is the one kept; later posts with the same key just
    // raise the count.
    const lugar = lugares.get(chave) ?? { uf, municipio, postos: 0, padrao: chave === chaveDoLugar(padrao) }
    // A place without a state is dropped, even when it is the default one.
    if (uf) lugares.set(chave, { ...lugar, postos: lugar.postos + quantos })
  }
  for (const posto of postos.filter(postoAtivo)) contar(localDoPosto(posto, parametros), 1)
  // Adding zero makes the default place appear even when no active post is there, without
  // inflating its count.
  contar(padrao, 0)
  return [...lugares.values()].sort((a, b) => compararTexto(a.uf, b.uf) || compararTexto(a.municipio, b.municipio))
}

export interface LinhaDaAgenda extends FeriadoColocado<FeriadoDoCatalogo> {
  situacao: 'vale' | 'na-agenda' | 'a-confirmar'
  incluivel: boolean
}

export interface GrupoDaAgenda {
  lugar: LugarDoAmbiente
  ehCapital: boolean
  linhas: LinhaDaAgenda[]
}

const porDia = (a: FeriadoColocado, b: FeriadoColocado): number => a.dia.localeCompare(b.dia)

function ehCapital(lugar: Local): boolean {
  const uf = ufValida(lugar.uf)
  // The state is validated first because it indexes CAPITAIS; an unknown one gives false.
  return !!uf && chaveDoLugar(lugar) === chaveDoLugar({ uf, municipio: CAPITAIS[uf] })
}

/** Os feriados do catálogo em cada lugar, e o que a agenda da empresa faz com os que ninguém confirmou. */
export function agendaDeFeriadosPorLugar(
  lugares: readonly LugarDoAmbiente[],
  ano: number,
  agenda: readonly FeriadoDefinido[],
  catalogo: readonly FeriadoDoCatalogo[] = CATALOGO_DE_FERIADOS,
) {
  // Em separado: um feriado que ainda não conta não pode empurrar a folga de um que conta.
  const noAno = (status: FeriadoDoCatalogo['status']) =>
    feriadosDoLugarNoAno(
      catalogo.filter(f => f.status === status),
      ano,
    )
  const confirmados = noAno('confirmado')
  const todos = [...confirmados, ...noAno('a-confirmar')]

  const linhaEm = (lugar: Local, colocado: FeriadoColocado<FeriadoDoCatalogo>): LinhaDaAgenda => {
    const { f, dia } = colocado
    // Both sides are resolved to a date in this year, so an agenda entry fixed on 04-03 matches a
    // catalogue one on pascoa-2 in 2026, when Easter is 5 April. In another year the same pair may
    // not match.
    const naAgenda = agenda.some(meu => diaDoFeriadoNoAno(meu.dia, ano) === dia && valeNoLugar(meu, lugar))
    const situacao = f.status === 'confirmado' ? 'vale' : naAgenda ? 'na-agenda' : 'a-confirmar'
    // Holidays with mover are held back because paraAAgenda copies just the day, name and place,
    // and the shifting rule would be lost.
    return { ...colocado, situacao, incluivel: situacao === 'a-confirmar' && !f.mover && !f.naoIncluir }
  }
  const grupos = lugares.map(
    (lugar): GrupoDaAgenda => ({
      lugar,
      ehCapital: ehCapital(lugar),
      linhas: todos.flatMap(colocado => (valeNoLugar(colocado.f, lugar) ? linhaEm(lugar, colocado) : [])).sort(porDia),
    }),
  )
  const pendentes = grupos.flatMap(({ linhas }) => linhas).filter(({ situacao }) => situacao === 'a-confirmar')
  // Tests the place the entry itself names, so a confirmed holiday makes it a repeat when it
  // covers that place, not merely when it falls on the same date.
  const jaVale = ({ dia, uf = '', municipio = '' }: FeriadoDefinido) =>
    confirmados.some(outro => outro.dia === diaDoFeriadoNoAno(dia, ano) && valeNoLugar(outro.f, { uf, municipio }))
  // A holiday pending in several cities appears once in aConfirmar, because the map is keyed by
  // the catalogue object. The repeats are positions in the agenda received, so they stop being
  // valid once that list is reordered or shortened.
  return {
    grupos,
    aConfirmar: [...new Map(pendentes.map(linha => [linha.f, linha])).values()].sort(porDia),
    repetidosNaAgenda: agenda.flatMap((meu, posicao) => (jaVale(meu) ? posicao : [])),
  }
}

const CIDADES_A_VISTA = 3

/** Dos dias sem expediente, os que não valem em alguma cidade por serem feriado só de outra, com o que fazer para que valham. */
export function avisosDosDiasSemExpediente(
  lugares: readonly LugarDoAmbiente[],
  { feriadosExtras, feriadosLocais }: Pick<ParametrosDoDp, 'feriadosExtras' | 'feriadosLocais'>,
): Map<Dia, string> {
  const dias = feriadosExtras ?? []
  const anos = [...new Set(dias.map(dia => Number(dia.slice(0, 4))))]
  // The days off are computed once per place, for the years present in the extras, and each date
  // is then just looked up.
  const folgas = lugares.map(local => ({
    local,
    dias: new Set(anos.flatMap(ano => [...feriadosDoAno(ano, { feriadosExtras, feriadosLocais, local }).keys()])),
  }))
  return new Map(
    dias.flatMap((dia): [Dia, string][] => {
      // Keeps the cities where the date is not a day off; when there are none, the date gets no
      // entry in the map.
      const cidades = folgas.flatMap(({ local, dias }) => (dias.has(dia) ? [] : local.municipio))
      // Five cities give a remainder of 2, so three are named followed by "e mais 2"; with three
      // or fewer all are listed.
      const resto = cidades.length - CIDADES_A_VISTA
      const quais = resto > 0 ? `${cidades.slice(0, CIDADES_A_VISTA).join(', ')} e mais ${resto}` : emLista(cidades)
      return cidades.length ? [[dia, `É feriado de outro lugar: para valer em ${quais}, inclua-o com a cidade.`]] : []
    }),
  )
}

export const paraAAgenda = ({ dia, nome, uf, municipio }: FeriadoDoCatalogo): FeriadoDefinido => ({
  dia,
  nome,
  uf,
  ...(municipio && { municipio }),
})

/**
 * Names must be written as paraComparar leaves them, since they are searched for literally inside
 * the typed name. Carnaval has two rows because either of its two days may be entered.
 */
const FESTAS_DA_PASCOA: readonly [nome: string, dia: DiaDoFeriado][] = [
  ['carnaval', 'pascoa-48'],
  ['carnaval', 'pascoa-47'],
  ['cinzas', 'pascoa-46'],
  ['quinta feira santa', 'pascoa-3'],
  ['sexta feira santa', 'pascoa-2'],
  ['paixao', 'pascoa-2'],
  // Também "Corpus Cristi", como muitos o escrevem.
  ['corpus', 'pascoa+60'],
]

/** Como se guarda o feriado que repete todo ano: o que é uma festa da Páscoa, pelo nome e pelo dia, muda de data com ela. */
export function diaDeTodoAno(dia: Dia, nome: string): DiaDoFeriado {
  // Name and date must both agree: "carnaval" on 2026-02-17 is 47 days before Easter and becomes
  // pascoa-47, while on 2026-02-20 it matches no row and is kept as 02-20.
  const [ano, escrito] = [Number(dia.slice(0, 4)), paraComparar(nome)]
  const festa = FESTAS_DA_PASCOA.find(
    ([festa, daPascoa]) => escrito.includes(festa) && diaDoFeriadoNoAno(daPascoa, ano) === dia,
  )
  return festa?.[1] ?? dia.slice(5)
}
