import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje, paraMs } from '@/data/calendario/fuso'
import type { Ponto } from '@/ponto/tipos'
import type { Vida } from '../paraTestes'
import {
  ehDiaUtil,
  type Historia,
  type Jornada,
  type Lugar,
  type Mundo,
  type PostoVivido,
  PRIMEIRO,
  postoEm,
  trabalha,
} from './mundo'

/* Quem esteve em cada posto, e as batidas que disso chegam, quase sempre logo: é contra isto que se lê o que o escritório vê. */

const MINUTO = 60_000
const em = (dia: Dia, hora: string) => paraMs(`${dia}T${hora}:00-03:00`)!
const fimDo = ({ entrada, saida }: Jornada, dia: Dia) => em(saida > entrada ? dia : somarDias(dia, 1), saida)

interface Servico {
  quem: string
  dia: Dia
  postoId: string
  entrada: string
  desde: number
  esqueceuASaida: boolean
  /** Foi dar uma mão ao posto do lado: se preenche o lugar de alguém, ninguém sabe. */
  ajuda: boolean
}

/** "Depende": falta quem lá ia a mais do que se paga, há quem só esteja a ajudar, ou não há relógio que o diga. */
const SITUACOES = ['falta gente', 'depende', 'completo'] as const
type Situacao = (typeof SITUACOES)[number]

interface Chamada {
  quem: string
  postoId: string
  dia: Dia
  jornada: Jornada
  /** Se foi em cima da hora. */
  chega?: string
}

export function abrirRua({ casa, sorte }: Pick<Vida, 'casa' | 'sorte'>, mundo: Mundo, historia: Historia) {
  const { banco, raiz, servidor } = casa
  const postoDe = new Map(mundo.postos.map(posto => [posto.id, posto]))
  const comRelogio = mundo.postos.filter(({ semRelogio }) => !semRelogio)
  const feitos: Servico[] = []
  const porChegar: { ms: number; id: string; dados: Partial<Ponto> }[] = []
  const chamadas: Chamada[] = []
  let nsr = 0

  function servir({ quem, postoId, dia, jornada, chega }: Chamada, ondeBate = postoId) {
    const perto = (minutos: number) => sorte.inteiro(-minutos, minutos) * MINUTO
    const sorteDele = sorte.inteiro(1, 1000)
    const esqueceuASaida = !chega && sorteDele <= 15
    const atraso = !chega && sorteDele > 980 ? 20 * MINUTO : perto(4)
    const [desde, fim] = [em(dia, chega ?? jornada.entrada) + atraso, fimDo(jornada, dia) + perto(4)]
    feitos.push({
      quem,
      dia,
      postoId: ondeBate,
      entrada: jornada.entrada,
      desde,
      esqueceuASaida,
      ajuda: ondeBate !== postoId,
    })
    const almoco = em(dia, jornada.entrada) + 240 * MINUTO
    const marcas = {
      Entrada: desde,
      ...(jornada.tipo === '5x2' &&
        !jornada.curta && { 'Saída Almoço': almoco, 'Retorno Almoço': almoco + 60 * MINUTO + perto(3) }),
      ...(!esqueceuASaida && { Saída: fim }),
    }
    const posto = postoDe.get(ondeBate)
    const peloTelefone = !posto || !!posto.semRelogio
    const semSinal = !!posto?.semRelogio && sorte.chance(0.25)
    for (const [tipo, ms] of Object.entries(marcas))
      porChegar.push({
        ms: semSinal ? em(somarDias(dia, 1), '10:00') : ms + 1000,
        id: `${quem}-${dia}-${tipo.replace(' ', '')}`,
        dados: {
          ...{ funcionarioId: quem, funcionarioNome: quem, tipo: tipo as Ponto['tipo'], metodo: 'facial', nsr: ++nsr },
          ...{ data: new Date(ms).toISOString(), postoId: ondeBate || null, clienteId: posto?.clienteId ?? null },
          dispositivoId: peloTelefone ? `cel-${quem}` : `r-${ondeBate}`,
          ...(ondeBate !== postoId && {
            cobertura: { origem: 'relogio', postoId: ondeBate, dia, noLugarDeId: null, noLugarDeNome: null },
          }),
        },
      })
  }

  /** De vez em quando alguém vai dar uma ajuda ao posto do lado. */
  function ondeBate(postoId: string): string {
    const dele = postoDe.get(postoId)
    if (!dele || !sorte.chance(0.004)) return postoId
    const aoLado = comRelogio.filter(um => um.clienteId === dele.clienteId && um.id !== postoId)
    return aoLado.length ? sorte.um(aoLado).id : postoId
  }

  const foiChamada = (quem: string, dia: Dia) => chamadas.some(um => um.quem === quem && um.dia === dia)
  const veio = (quem: string, dia: Dia) => feitos.some(um => um.quem === quem && um.dia === dia)

  /** Neste instante, num horário de um posto; nulo quando nada se espera dele. */
  function situacao({ id: postoId, semRelogio }: PostoVivido, lugar: Lugar, dia: Dia): Situacao | null {
    const { tipo, entrada, quantidade } = lugar
    const agora = Date.now()
    const aberto = dia >= PRIMEIRO && (tipo === '12x36' || ehDiaUtil(dia))
    if (!aberto || agora < em(dia, entrada) || agora >= fimDo(lugar, dia)) return null
    const la = feitos.filter(
      um => um.postoId === postoId && um.dia === dia && um.entrada === entrada && um.desde <= agora,
    )
    const deveres = mundo.pessoas.filter(
      um => postoEm(um, dia) === postoId && um.jornada.entrada === entrada && trabalha(um, dia),
    )
    const pagas = tipo === '12x36' ? quantidade / 2 : quantidade
    if (la.filter(({ ajuda }) => !ajuda).length >= Math.max(pagas, deveres.length)) return 'completo'
    return la.length < pagas && !semRelogio ? 'falta gente' : 'depende'
  }

  return {
    ...{ feitos, veio, foiChamada },

    /** Quem é esperado e vem, e quem vai no lugar de outro. */
    comecar(dia: Dia) {
      for (const chamada of chamadas) if (chamada.dia === dia) servir(chamada)
      for (const pessoa of mundo.pessoas) {
        const { id: quem, jornada } = pessoa
        if (!trabalha(pessoa, dia) || historia.faltou(quem, dia) || foiChamada(quem, dia)) continue
        const postoId = postoEm(pessoa, dia)
        servir({ quem, postoId, dia, jornada }, ondeBate(postoId))
      }
    },

    chamar(chamada: Chamada) {
      chamadas.push(chamada)
      if (chamada.dia === hoje()) servir(chamada)
    },

    /** De cada posto, o pior dos seus horários. */
    comoEstao: (): Map<string, Situacao> =>
      new Map(
        mundo.postos.map(posto => {
          const agora = posto.lugares.flatMap(lugar =>
            [somarDias(hoje(), -1), hoje()].map(dia => situacao(posto, lugar, dia)),
          )
          return [posto.id, SITUACOES.find(uma => agora.includes(uma)) ?? 'completo']
        }),
      ),

    /** As batidas que já chegaram, e os relógios, que dão sinal. */
    async chegarem() {
      const lote = banco.lote()
      for (const batida of porChegar.filter(({ ms }) => ms <= Date.now())) {
        porChegar.splice(porChegar.indexOf(batida), 1)
        lote.gravar(`${raiz}/pontos/${batida.id}`, { ...batida.dados, dataRegisto: new Date() })
      }
      for (const { id } of comRelogio) lote.mesclar(`${raiz}/aparelhos/t-${id}`, { ultimoAcesso: agoraEmISO() })
      await banco.escrever(lote)
      await servidor.gatilhos.esperar()
    },
  }
}
