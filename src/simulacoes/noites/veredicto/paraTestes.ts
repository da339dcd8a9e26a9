import { hoje } from '@/data/calendario/fuso'
import { rankingDePrestadores } from '@/eventos/aovivo/bi'
import { lerTitulosDosEventos } from '@/eventos/livros/servidor/lerTitulosDosEventos'
import type { FaturaDeEvento, PresencaDeEvento } from '@/eventos/tiposDaNoite'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { montarDre } from '@/financeiro/demonstrativos/resumos/montarDre'
import type { Vida } from '../../paraTestes'
import { AMBIENTE, CASAS, chaveDe, custaACasa, EMPRESA, type Noite } from '../paraTestes'

interface Verdade {
  noites: readonly Noite[]
  /** O que cada chave Pix, ou a pessoa dela em mão, recebeu. */
  recebeu: ReadonlyMap<string, number>
  /** O que cada casa contestou, e se lhe deu. */
  contestou: ReadonlyMap<string, number>
  naGaveta: number
  /** O que o sistema diz que ainda falta cobrar à casa, por noites que já estão numa fatura. */
  porAcertar(clienteId: string): Promise<number>
}

export async function conferirTudo(
  { casa, balanco }: Vida,
  { noites, recebeu, contestou, naGaveta, porAcertar }: Verdade,
  comeca: string,
) {
  const conferir = (assunto: string, deve: number, teve: number, oQue: string) =>
    balanco.anotar(assunto, deve === teve ? 'certas' : 'erradas', `${oQue}: ${teve} por ${deve}`, teve - deve)
  const somar = (numeros: Iterable<number>) => [...numeros].reduce((soma, um) => soma + um, 0)

  const devido = new Map<string, number>()
  for (const { trabalharam } of noites)
    for (const [id, { devidoCentavos }] of trabalharam)
      devido.set(chaveDe(id), (devido.get(chaveDe(id)) ?? 0) + devidoCentavos)
  for (const chave of new Set([...devido.keys(), ...recebeu.keys()]))
    conferir('pagamento da equipe', devido.get(chave) ?? 0, recebeu.get(chave) ?? 0, chave)

  const presencas = await casa.ler<PresencaDeEvento>('eventos_presencas')
  const faturas = await casa.ler<FaturaDeEvento>('eventos_faturas')
  let porCobrar = 0
  for (const { id, nome } of CASAS) {
    const deve = somar(noites.map(noite => (noite.casa.id === id ? custaACasa(noite) : 0))) - (contestou.get(id) ?? 0)
    const pagou = somar(faturas.map(f => (f.clienteId === id ? (f.valorPagoCentavos ?? 0) : 0)))
    const dito = await porAcertar(id)
    conferir('o que a casa pagou', deve - dito, pagou, nome)
    if (dito) balanco.anotar('o que a casa pagou', 'abertas', `${nome}: o cartão manda acertar ${dito}`)
    porCobrar += dito
  }

  // Os livros dizem o mesmo.
  const periodo = { de: comeca.slice(0, 7), ate: hoje().slice(0, 7) }
  const titulos = await lerTitulosDosEventos(casa.banco, AMBIENTE, periodo, hoje())
  const { receitaBrutaCentavos, resultadoCentavos } = montarDre({ ...titulos, ...periodo, empresaId: EMPRESA })
  const receita = somar(noites.map(custaACasa)) - porCobrar
  const resultado = receita - somar(contestou.values()) - somar(devido.values())
  conferir('resultado do período', receita, receitaBrutaCentavos, 'receita')
  conferir('resultado do período', resultado, resultadoCentavos, 'resultado')
  for (const mes of new Set(noites.map(({ data }) => data.slice(0, 7)))) {
    const { despesas } = await lerTitulosDosEventos(casa.banco, AMBIENTE, { de: mes, ate: mes }, hoje())
    const doMes = noites.filter(({ data }) => data.startsWith(mes)).flatMap(um => [...um.trabalharam.values()])
    const custo = despesas.filter(um => um.dataCompetencia?.startsWith(mes)).map(um => um.valorCentavos)
    conferir('equipe de um mês', somar(doMes.map(um => um.devidoCentavos)), somar(custo), mes)
  }
  const gaveta = (await casa.ler<ContaFinanceira>('contas_financeiras')).find(({ id }) => id === 'gaveta')
  conferir('caixa em dinheiro', naGaveta, gaveta?.saldo?.valorCentavos ?? 0, 'a gaveta')

  // Ninguém é dado por faltoso, ou por extra, por ter feito o que se combinou.
  const eventos = await Promise.all(noites.map(({ id }) => casa.lerEvento(id)))
  const agora = { hojeISO: hoje(), agoraHHMM: '12:00' }
  for (const { prestadorId, faltas } of rankingDePrestadores(eventos, presencas, { de: comeca, ate: hoje() }, agora)) {
    const faltou = noites.filter(({ faltaram }) => faltaram.has(prestadorId)).length
    balanco.anotar('faltas', faltas <= faltou ? 'certas' : 'acusacoes', `${prestadorId}: ${faltas}, e foram ${faltou}`)
  }
  for (const { id, casa: dela, data, de, trabalharam } of noites) {
    const daNoite = new Map(presencas.filter(p => p.eventoId === id).map(p => [p.prestadorId, p]))
    for (const quem of new Set([...daNoite.keys(), ...trabalharam.keys()])) {
      const certa = daNoite.has(quem) === trabalharam.has(quem)
      const resposta = certa ? (daNoite.get(quem)!.foraDaEscala ? 'acusacoes' : 'certas') : 'erradas'
      balanco.anotar('quem esteve na casa', resposta, `${quem}, ${dela.nome}, ${data} às ${de}h`)
    }
  }
}
