import { noServidor } from '@nuvem/cliente/funcoes'
import type { Prestador } from '@/cadastro/prestador'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { alertasDoEvento } from '@/eventos/agenda/alertas'
import { diariasForaDaVaga } from '@/eventos/alinhar/alinharDiarias'
import { podeCorrigirValores } from '@/eventos/encerrar/podeCorrigirValores'
import { semSaida } from '@/eventos/encerrar/transicoes'
import { cabeNaVaga, diariaDaVaga, vagaDaFuncao } from '@/eventos/escalar/lugarNaEquipe'
import { agirNaFatura } from '@/eventos/faturas/chamada'
import {
  definirQuantidadeDaVaga,
  diariasForaDaVaga as diariasDiferentes,
  formularioDoEvento,
  precosDaCasa,
} from '@/eventos/montar/formularioDoEvento'
import { pagarDiariasPorFora } from '@/eventos/pagar/chamadas'
import { semValor } from '@/eventos/pagar/elegibilidade'
import { serveNaFuncao } from '@/eventos/prestadores/funcoesDaFicha'
import type { Escalado, Evento, LocalDeEvento, Vaga } from '@/eventos/tipos'
import { type FaturaDeEvento, type FotoDeConferencia, idDaPresenca } from '@/eventos/tiposDaNoite'
import type { Vida } from '../../paraTestes'
import type { Mesa } from '../mesa/paraTestes'

const gravarEvento = noServidor<typeof import('@/eventos/montar/servidor/gravarEvento.funcao')>('gravarEvento')
const mudarEquipe = noServidor<typeof import('@/eventos/escalar/servidor/mudarEquipe.funcao')>('mudarEquipe')
const naNoite = noServidor<typeof import('@/eventos/encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento')
const noTermo = noServidor<typeof import('@/eventos/termo/servidor/acaoDoTermo.funcao')>('acaoDoTermo')
const naPresenca = noServidor<typeof import('@/eventos/corrigir/servidor/acaoDaPresenca.funcao')>('acaoDaPresenca')

const SO_METADE = 'foi embora a meio: metade, como combinado'

/** O que a casa pede por telefone. */
export interface Pedido {
  casa: LocalDeEvento
  data: Dia
  inicio: string
  fim: string
  /** Antes desta hora a porta não deixa sair; vazia, deixa sempre. */
  liberaSaida: string
  quantos: Readonly<Record<string, number>>
}

/** O que o coordenador conta de manhã, que a porta não podia saber. */
export interface Recados {
  /** Quem saiu sem passar na porta, e porquê. */
  sairam: Map<string, string>
  /** Quem foi embora cedo, e só recebe metade. */
  metade: Set<string>
  /** Quem recebeu em dinheiro de madrugada. */
  emDinheiro: Set<string>
  /** Quem acabou por fazer outra função. */
  outraFuncao: Map<string, string>
  /** Quem a foto da porta mostra no lugar da pessoa do CPF, perguntado por ela. */
  primos: Map<string, Prestador>
}

/** Quem cuida das noites no escritório: faz o que as telas propõem, e só sabe o que está nelas e o que lhe contam. */
export function abrirEscritorio({ casa, sorte }: Vida, mesa: Mesa) {
  const { chave, depois, olhar, verEvento, corrigir, combinadaCom, preencherDiaria, avisosDaFatura } = mesa

  /** Põe na equipe, em cada função, tantos quantos faltam, de quem não está noutra casa nessa noite. */
  function escalar(vagas: readonly Vaga[], equipe: readonly Escalado[], livres: readonly Prestador[]): Escalado[] {
    const escalados = [...equipe]
    for (const { funcao } of vagas)
      while (cabeNaVaga(vagas, escalados, funcao).pode) {
        const podemVir = livres.filter(
          p => p.status === 'Ativo' && !escalados.some(e => e.prestadorId === p.id) && serveNaFuncao(p, funcao),
        )
        if (!podemVir.length) break
        const pessoa = sorte.um(podemVir)
        const diariaCentavos = diariaDaVaga(vagaDaFuncao(vagas, funcao), pessoa)
        escalados.push({
          ...{ prestadorId: pessoa.id, nome: pessoa.nome, funcao, diariaCentavos, confirmacao: 'pendente' },
          ...{ convidadoEm: null, respondidoEm: null },
        })
      }
    return escalados
  }

  /** Quem os cartões das outras casas não mostram ocupado nessa hora: da tarde para a noite ainda se vai. */
  const livresPara = (
    { data, horaInicio }: Pick<Evento, 'data' | 'horaInicio'>,
    eventos: readonly Evento[],
    prestadores: readonly Prestador[],
  ) => {
    const mesmaHora = eventos.filter(e => e.data === data && e.horaInicio === horaInicio)
    const ocupados = new Set(mesmaHora.flatMap(e => e.escalados.map(um => um.prestadorId)))
    return prestadores.filter(({ id }) => !ocupados.has(id))
  }

  /** Uma noite assinada ou cobrada corrige-se pela ordem que a recusa diz: cancela-se a fatura, e anula-se a assinatura. */
  async function abrirParaCorrigir(eventoId: string) {
    const motivo = 'a equipe não estava certa'
    const faturas = await casa.ler<FaturaDeEvento>('eventos_faturas')
    const fatura = faturas.find(f => f.status === 'emitida' && f.eventoIds.includes(eventoId))
    if (fatura) await depois(agirNaFatura({ acao: 'cancelar', faturaId: fatura.id }))
    if ((await casa.lerEvento(eventoId)).assinaturaLocal)
      await depois(noTermo({ eventoId, pedido: { acao: 'anularDaCasa', motivo } }))
  }

  /** A foto do CPF não é da pessoa dele: anula-se a presença, e lança-se a de quem veio, que passa a ter ficha. */
  async function trocarPeloPrimo(eventoId: string, noLugarDe: string, primo: Prestador): Promise<boolean> {
    const fotos = await casa.ler<FotoDeConferencia>('eventos_fotos')
    const foto = fotos.find(f => f.eventoId === eventoId && f.prestadorId === noLugarDe)
    if (foto?.conferencia?.veredito !== 'nao_confere') return false
    if (!podeCorrigirValores(await casa.lerEvento(eventoId)).pode) await abrirParaCorrigir(eventoId)
    const motivo = 'a foto é do primo, que veio no lugar dele'
    const pedir = (pedido: Parameters<typeof naPresenca>[0]['pedido']) => depois(naPresenca({ eventoId, pedido }))
    await pedir({ acao: 'anular', presencaId: idDaPresenca(eventoId, noLugarDe), motivo })
    const mudanca = { acao: 'responder' as const, prestadorId: noLugarDe, resposta: 'recusado' as const, motivo }
    await depois(mudarEquipe({ eventoId, mudanca }))
    await casa.gravar(`prestadores/${primo.id}`, primo)
    const aoAbrir = formularioDoEvento(await casa.lerEvento(eventoId), hoje())
    const escalados = escalar(aoAbrir.vagas, aoAbrir.escalados, [primo])
    await depois(
      gravarEvento({ chave: chave(), datas: [], motivo, eventoId, aoAbrir, form: { ...aoAbrir, escalados } }),
    )
    const { horaInicio: entrada, horaFim: saida } = aoAbrir
    await pedir({ acao: 'lancar', prestadorId: primo.id, entrada, saida, motivo })
    return true
  }

  return {
    /** O que o cartão de uma noite avisa. */
    async avisosDe(eventoId: string) {
      const { evento, numeros } = await verEvento(eventoId)
      const pessoas = mapaPorId(await casa.ler<Prestador>('prestadores'))
      return alertasDoEvento(evento, numeros, { hoje: hoje(), agora: Date.now(), pessoas, veValores: true })
    },

    async criarNoite({ casa: local, data, inicio, fim, liberaSaida, quantos }: Pedido): Promise<Evento> {
      const { eventos, prestadores, precos } = await olhar()
      const { proprios, padrao } = precosDaCasa(precos, local.clienteId)
      const vagas = [...proprios, ...padrao].reduce<Vaga[]>(
        (antes, preco) => definirQuantidadeDaVaga(antes, preco, quantos[preco.funcao] ?? 0),
        [],
      )
      const form = {
        ...formularioDoEvento(null, data),
        ...{ localId: local.id, horaInicio: inicio, horaFim: fim, horaLiberaSaida: liberaSaida, vagas },
        escalados: escalar(vagas, [], livresPara({ data, horaInicio: inicio }, eventos, prestadores)),
      }
      const { ids } = await depois(gravarEvento({ chave: chave(), datas: [], motivo: '', form }))
      return casa.lerEvento(ids[0]!)
    },

    responder: (eventoId: string, prestadorId: string, resposta: 'confirmado' | 'recusado') =>
      depois(mudarEquipe({ eventoId, mudanca: { acao: 'responder', prestadorId, resposta } })),

    /** Na véspera, as vagas que ficaram sem ninguém. Devolve quem entrou. */
    async repor(eventoId: string): Promise<Escalado[]> {
      const { eventos, prestadores } = await olhar()
      const evento = eventos.find(({ id }) => id === eventoId)!
      const aoAbrir = formularioDoEvento(evento, evento.data)
      const escalados = escalar(aoAbrir.vagas, aoAbrir.escalados, livresPara(evento, eventos, prestadores))
      const novos = escalados.filter(e => !aoAbrir.escalados.includes(e))
      if (novos.length)
        await depois(
          gravarEvento({ chave: chave(), datas: [], motivo: '', eventoId, aoAbrir, form: { ...aoAbrir, escalados } }),
        )
      return novos
    },

    /** Com a festa a decorrer: sai um da equipe, e entra quem o coordenador arranjou. */
    async trocar(eventoId: string, sai: string, entra: Prestador, funcao: string) {
      const aoAbrir = formularioDoEvento(await casa.lerEvento(eventoId), hoje())
      // Quem tinha recusado e afinal vem entra outra vez.
      const equipe = aoAbrir.escalados.filter(e => e.prestadorId !== sai && e.prestadorId !== entra.id)
      const escalados = escalar([vagaDaFuncao(aoAbrir.vagas, funcao)!], equipe, [entra])
      const form = { ...aoAbrir, escalados }
      const motivo = 'o coordenador arranjou quem substitua'
      await depois(gravarEvento({ chave: chave(), datas: [], motivo, eventoId, aoAbrir, form }))
    },

    /** A janela de cancelar avisa que quem já entrou ficaria sem receber, e que se encerre. */
    async desmarcar(eventoId: string) {
      const { presencas } = await verEvento(eventoId)
      const motivo = 'choveu, e a casa desmarcou'
      const pedido = presencas.length
        ? { acao: 'encerrar' as const, motivo, justificativa: 'dispensados' }
        : { acao: 'cancelar' as const, motivo }
      await depois(naNoite({ eventoId, pedido }))
    },

    /** Todas as manhãs: o que falta numa noite, e o que o coordenador contou dela. O que se faz sai dos recados. */
    async cuidar(eventoId: string, { sairam, metade, emDinheiro, outraFuncao, primos }: Recados, caixaId: string) {
      for (const [noLugarDe, primo] of primos)
        if (await trocarPeloPrimo(eventoId, noLugarDe, primo)) primos.delete(noLugarDe)
      const { evento, presencas } = await verEvento(eventoId)
      // Quem só chegou depois do cancelamento deve receber: o cartão manda reativar, e encerrar.
      if (evento.status === 'Cancelado' && presencas.length)
        await depois(naNoite({ eventoId, pedido: { acao: 'reativar', motivo: 'já lá estava gente' } }))
      // A janela de encerrar diz que, sem ninguém, não há quem pagar: espera-se pelo tablet.
      if (!presencas.length) return
      for (const presenca of presencas.filter(semSaida)) {
        const motivo = sairam.get(presenca.prestadorId) ?? (evento.encerradoEm && 'saiu com os outros, no fim')
        const pedido = { acao: 'justificarSaida' as const, presencaId: presenca.id }
        if (motivo) await depois(naPresenca({ eventoId, pedido: { ...pedido, motivo } }))
      }
      if (!(await casa.lerEvento(eventoId)).encerradoEm) {
        const pedido = { acao: 'encerrar' as const, motivo: 'fim da festa', justificativa: 'saíram juntos, com a casa' }
        await depois(naNoite({ eventoId, pedido }))
      }
      for (const { id, prestadorId } of presencas) {
        const funcao = outraFuncao.get(prestadorId)
        if (!funcao) continue
        if (!podeCorrigirValores(await casa.lerEvento(eventoId)).pode) await abrirParaCorrigir(eventoId)
        const pedido = { acao: 'corrigirFuncao' as const, presencaId: id, funcao, apagarVaga: false }
        await depois(naPresenca({ eventoId, pedido }))
        outraFuncao.delete(prestadorId)
      }
      for (const presenca of presencas.filter(p => metade.delete(p.prestadorId))) {
        const cheia = presenca.diariaCentavos || (await combinadaCom(presenca))
        await corrigir(presenca.id, Math.round(cheia / 2), SO_METADE)
      }
      const pagas = (await verEvento(eventoId)).presencas.filter(p => emDinheiro.delete(p.prestadorId))
      if (!pagas.length) return
      for (const presenca of pagas) if (semValor(presenca)) await preencherDiaria(presenca)
      const pagamento = { dia: hoje(), motivo: 'em dinheiro, de madrugada', caixaId }
      await depois(pagarDiariasPorFora({ presencaIds: pagas.map(({ id }) => id), ...pagamento }))
    },

    /** Depois da noite, a casa aceitou pagar mais, e a equipe recebe mais: muda-se a vaga, e alinham-se as diárias. */
    async aumentar(eventoId: string, funcao: string, { paga, cobra }: { paga: number; cobra: number }) {
      const evento = await casa.lerEvento(eventoId)
      if (!podeCorrigirValores(evento).pode) await abrirParaCorrigir(eventoId)
      const aoAbrir = formularioDoEvento(await casa.lerEvento(eventoId), hoje())
      const vagas = aoAbrir.vagas.map(vaga =>
        vaga.funcao === funcao
          ? {
              ...vaga,
              diariaCentavos: vaga.diariaCentavos! + paga,
              cobradoCentavos: vaga.cobradoCentavos! + cobra,
            }
          : vaga,
      )
      // O formulário mostra quem ficou com outra diária, e o botão que lhes dá a da vaga.
      const diferentes = new Map(diariasDiferentes(vagas, aoAbrir.escalados).map(d => [d.escalado, d.daVaga]))
      const escalados = aoAbrir.escalados.map(e => ({ ...e, diariaCentavos: diferentes.get(e) ?? e.diariaCentavos! }))
      const form = { ...aoAbrir, vagas, escalados }
      const pedido = { chave: chave(), datas: [], motivo: '', eventoId, aoAbrir, form }
      await depois(gravarEvento(pedido))
      await depois(naPresenca({ eventoId, pedido: { acao: 'alinhar' } }))
      // A janela diz quem fica com o valor que alguém corrigiu.
      const { evento: agora, presencas } = await verEvento(eventoId)
      for (const { presenca, para } of diariasForaDaVaga(agora, presencas)) {
        const metade = presenca.diariaCorrigidaMotivo?.startsWith(SO_METADE)
        await corrigir(presenca.id, metade ? para / 2 : para, metade ? SO_METADE : 'o aumento da vaga')
      }
    },

    /** Queixou-se de não ter recebido: trabalhou, e não passou na porta. */
    async lancarEsquecido(eventoId: string, prestadorId: string) {
      const { horaInicio: entrada, horaFim: saida } = await casa.lerEvento(eventoId)
      const motivo = 'trabalhou, e ninguém o viu passar na porta'
      const pedido = { acao: 'lancar' as const, prestadorId, entrada, saida, motivo }
      await depois(naPresenca({ eventoId, pedido }))
    },

    /** Encerrada por engano, ou com alguém ainda por sair. */
    async reabrir(eventoId: string) {
      const { encerradoEm, assinaturaLocal, faturamentoAuto, status } = await casa.lerEvento(eventoId)
      if (!encerradoEm || assinaturaLocal || faturamentoAuto?.gerada || status === 'Cancelado') return
      await depois(naNoite({ eventoId, pedido: { acao: 'reativar', motivo: 'ainda havia gente por sair' } }))
    },

    /** O cartão diz que a noite vale mais, ou menos, do que a fatura cobra: cancela-se, e colhe-se outra assinatura. */
    async acertarFatura(eventoId: string) {
      if ((await avisosDaFatura()).get(eventoId)?.includes('Cancele-a')) await abrirParaCorrigir(eventoId)
    },

    /** O link do termo, para a casa que assina; nulo, se já o assinou, ou a noite ainda não fechou. */
    async mandarTermo(eventoId: string): Promise<string | null> {
      const { encerradoEm, assinaturaLocal } = await casa.lerEvento(eventoId)
      if (!encerradoEm || assinaturaLocal) return null
      return (await depois(noTermo({ eventoId, pedido: { acao: 'linkDaCasa' } }))).token ?? null
    },
  }
}
