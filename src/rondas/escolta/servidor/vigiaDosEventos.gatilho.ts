import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { normalizarEscolta } from '../normalizar'
import { marcarProximaProva, viaturasSemResposta } from '../pedidoDeProva'
import type { Escolta, EventoDeEscolta } from '../tipos'
import { ALERTAS, type TipoDeAlerta } from '../vocabulario'
import { caminhoDaEscolta } from './abrirEscolta'
import { abrirAlerta } from './alertas'
import { chamarACentral } from './naRua'

/**
 * The keys do double duty: abreAlerta uses them to decide which events open an alert, so adding a
 * text here also makes that type trigger one.
 */
const TEXTOS = {
  panico: ({ nome }: EventoDeEscolta) => `${nome} acionou o pânico.`,
  coacao: ({ nome }: EventoDeEscolta) => `${nome} pode estar sob coação.`,
  ocorrencia: ({ nome, texto }: EventoDeEscolta) => `${nome}: ${texto || 'ocorrência sem descrição'}`,
} satisfies Partial<Record<TipoDeAlerta, (evento: EventoDeEscolta) => string>>

const abreAlerta = (tipo: string): tipo is keyof typeof TEXTOS => Object.hasOwn(TEXTOS, tipo)

export default gatilho<EventoDeEscolta>({
  colecao: 'escoltas_eventos',
  // Only creation counts: a later edit of an event neither opens an alert nor marks a point again.
  quando: ({ antes, depois }) =>
    !antes && !!depois && (abreAlerta(depois.tipo) || depois.tipo === 'ponto' || depois.tipo === 'estou_bem'),
  async executar({ ambiente, id, depois: evento, autor }, meios) {
    if (!evento) return
    const { escoltaId, tipo, pontoId } = evento
    // Por um ponto que se passou sai uma carta: é de quem o disse.
    const banco = autor ? meios.banco.emNomeDe(autor) : meios.banco
    const caminho = caminhoDaEscolta(ambiente, escoltaId)
    const novo = await banco.transacao(async t => {
      const guardada = await t.ler<Escolta>(caminho)
      if (!guardada) return null
      const escolta = normalizarEscolta(guardada, escoltaId)
      if (abreAlerta(tipo)) {
        const texto = TEXTOS[tipo](evento)
        // The alert takes the id of the event, which ties the two together; when abrirAlerta
        // reports that nothing was opened, the central is not called.
        const abriu = await abrirAlerta(t, ambiente, { id, escoltaId, tipo, texto }, new Date())
        return abriu ? { escolta, titulo: `${ALERTAS[tipo]} — ${escolta.codigo}`, texto } : null
      }
      // A point id that is not on this mission is ignored, and the Set keeps repeats out: ['a',
      // 'b'] plus 'b' stays ['a', 'b'].
      if (tipo === 'ponto' && escolta.pontos.some(ponto => ponto.id === pontoId))
        t.atualizar(caminho, { pontosCumpridos: [...new Set([...escolta.pontosCumpridos, pontoId])] })
      if (tipo === 'estou_bem' && escolta.provaVida.pendenteDesde) {
        const respostas = await t.buscar<EventoDeEscolta>(`orgs/${ambiente}/escoltas_eventos`, {
          filtros: [['escoltaId', '==', escoltaId]],
        })
        // One answer is not enough by itself: the next question is scheduled only when no vehicle
        // is left without a reply.
        if (!viaturasSemResposta(escolta, respostas).length)
          t.atualizar(caminho, { provaVida: marcarProximaProva(escolta.provaVida, Date.now()) })
      }
      return null
    })
    if (novo) await chamarACentral(meios, ambiente, novo.escolta, novo)
  },
})
