/*
 * Prepares what the S-2205 and the S-2206 share. abrirAlteracao settles the day, refuses those
 * that cannot be informed, and works out from the standing events what the government had on the
 * eve. The caller builds the entrada from that and hands it to the returned rascunho(), which
 * either refuses with NadaMudou or gives the draft.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { estaDePe, estaEmAberto } from '@/cadastro/esocial/situacoes'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { mesmaEntrada } from '../../eventos/servidor/rascunhos'
import type { PedidoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import type { EventoEsocial } from '../../tipos'
import { type EntradaDaAlteracaoCadastral, type EntradaDaAlteracaoContratual, porQueNaoValeNoDia } from '../alteracoes'
import { vaiAoEsocial } from '../categoria'
import type { EntradaDaAdmissao } from '../entradaDaAdmissao'
import { rascunhoDaPessoa } from '../rascunhoDaPessoa'
import { fatoDoEvento, pessoaAdmitida } from './vinculo'

/**
 * A class of its own lets callers tell "nothing to inform" from the other refusals.
 */
export class NadaMudou extends RecusaDoEsocial {}

/** O que não vai ao governo não faz uma retificação. */
function comoOGovernoLe({
  registradaEm,
  contrato,
  primeiraDaqui: _,
  ...resto
}: Partial<EntradaDaAlteracaoContratual & EntradaDaAlteracaoCadastral>): object {
  // Whether the horario was presumed is ignored, and registradaEm counts only as present or
  // absent: another date there makes no difference, gaining one does.
  const horario = contrato && { ...contrato.horario, presumido: null }
  return { ...resto, registrada: !!registradaEm, contrato: contrato && { ...contrato, horario } }
}

/**
 * An admission has no dtAlteracao and gets '', which sorts before any ISO date.
 */
const diaDe = ({ entrada }: EventoEsocial): Dia => entrada?.dtAlteracao ?? ''

/** O que o S-2205 e o S-2206 têm em comum: um por dia, e só quando difere do que veio antes. */
export async function abrirAlteracao(
  codigo: 'S-2205' | 'S-2206',
  { empresa, ambiente, referencia, origem, anterior }: PedidoDeEvento<{ dtAlteracao: Dia }>,
  mesa: MesaDoEsocial,
) {
  const { ficha, eventos, admissoes } = await pessoaAdmitida(mesa, referencia, empresa.id, ambiente)
  // An event being redone keeps its own day, ahead of the one asked for; today is the last resort.
  const dia = anterior?.entrada?.dtAlteracao ?? origem?.dtAlteracao ?? hoje()
  if (!ehDiaIso(dia)) throw new RecusaDoEsocial('Escolha a data em que a alteração vale.')
  if (dia > hoje()) throw new RecusaDoEsocial('A alteração se informa depois de valer: escolha hoje ou um dia passado.')
  const foraDoContrato = porQueNaoValeNoDia(ficha, dia)
  if (foraDoContrato) throw new RecusaDoEsocial(foraDoContrato)
  if (!vaiAoEsocial(ficha)) throw new RecusaDoEsocial(`O vínculo na ficha de ${ficha.nome} não é de empregado.`)

  // O que se vai excluir já não é o que o governo vai ter.
  const deSaida = eventos
    .filter(um => um.codigo === 'S-3000' && estaEmAberto(um))
    .map(um => um.referencia?.eventoExcluidoId)
  const alteracoes = eventos.filter(um => um.codigo === codigo && estaDePe(um) && !deSaida.includes(um.id))
  const doDia = alteracoes.filter(evento => diaDe(evento) === dia)
  // With an admission and S-2206 of 05-04 and 05-12, a request for 05-10 takes the one of 05-04.
  // On the same day the highest versao wins.
  const ultimo = [...admissoes, ...alteracoes.filter(evento => diaDe(evento) < dia)]
    .sort((a, b) => diaDe(a).localeCompare(diaDe(b)) || (a.versao ?? 1) - (b.versao ?? 1))
    .at(-1)
  const aceita = doDia.find(({ situacao }) => situacao === 'aceito')
  return {
    ficha,
    dia,
    /** O que o governo tinha, ou vai ter, na véspera. */
    vespera: ultimo?.entrada as Partial<EntradaDaAdmissao> | undefined,
    /** O que o governo tem destes dados foi todo de outro sistema. */
    primeiraDaqui: !admissoes.length && !alteracoes.some(({ situacao }) => situacao === 'aceito'),
    rascunho<Entrada extends object>(entrada: Entrada, antes: object | undefined, agora: object) {
      // With an event already accepted for the day, being equal to the eve is no reason to stop:
      // that is how an undone change gets corrected.
      if (!anterior && !aceita && antes && mesmaEntrada(antes, agora))
        throw new NadaMudou(`Nada mudou desde o último ${ultimo?.codigo} de ${ficha.nome}.`)
      const jaTem = aceita?.entrada && mesmaEntrada(comoOGovernoLe(aceita.entrada), comoOGovernoLe(entrada))
      const dito = jaTem ? (aceita.entrada as Entrada) : entrada
      const rascunho = { ...rascunhoDaPessoa(ficha, dito, dia, `_${dia}`), origem: { dtAlteracao: dia } }
      // Sharing the `fato` ties the draft to the event the day already has.
      return doDia[0] ? { ...rascunho, fato: fatoDoEvento(doDia[0]) } : rascunho
    },
  }
}
