/*
 * Completes a presence the door has just created with the event's current data, the person's
 * record, the function and the daily rate. It all happens in one transaction: the presence, the
 * event, the record that survived a merge and the event's substitutions are read first, then a
 * single update is made. That update also carries what has to be checked later.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { chegouTarde } from '@/data/offline/horaDoAparelho'
import { diariaDeQuemEntra } from '../../escalar/lugarNaEquipe'
import { lerNoite } from '../../noite/servidor/noiteNaMesa'
import { lerFichaQueFicou } from '../../prestadores/servidor/lerFichaQueFicou'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { conferidaPelaTroca, conferirEntrada, naPresenca } from '../chegouDepois'
import { estaEncerrado } from '../noitesDaPorta'

/**
 * Zero is a value here: only undefined counts as not filled in, so a presence already given 0 is
 * not processed again.
 */
const semDiaria = ({ diariaCentavos }: PresencaDeEvento): boolean => diariaCentavos === undefined

/** A porta só diz quem entrou e quando: a diária é a que está guardada. A de quem substitui outro fica para a correção. */
export default gatilho<PresencaDeEvento>({
  colecao: 'eventos_presencas',
  quando: ({ antes, depois }) => !antes && !!depois && semDiaria(depois),
  executar: ({ ambiente, id }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const caminho = `${raiz}/eventos_presencas/${id}` as const
      const presenca = await t.ler(caminho)
      // The test is repeated on the stored presence, so a second run finds the rate filled in and
      // stops.
      const evento = presenca && semDiaria(presenca) ? await lerNoite(t, ambiente, presenca.eventoId) : null
      if (!presenca || !evento) return
      const { eventoId } = presenca
      const pessoa = await lerFichaQueFicou(t, raiz, presenca.prestadorId)
      const prestadorId = pessoa?.id ?? presenca.prestadorId
      const trocas = await t.buscar(`${raiz}/eventos_trocas`, { filtros: [['eventoId', '==', eventoId]] })
      // The substitution may hold either the old id or the surviving one, because its own trigger
      // rewrites it after a merge.
      const troca = trocas.find(feita => [prestadorId, presenca.prestadorId].includes(feita.prestadorId))
      const funcao =
        troca?.funcao ?? evento.escalados.find(e => e.prestadorId === prestadorId)?.funcao ?? presenca.funcao
      // An entry without a substitution is checked only if it came late or the event is closed;
      // otherwise it is taken as on the team, with nothing to check.
      const conferida = troca
        ? conferidaPelaTroca(evento, troca)
        : chegouTarde(presenca.entradaEm, Date.now()) || estaEncerrado(evento)
          ? conferirEntrada(evento, { ...presenca, prestadorId }, pessoa)
          : { foraDaEscala: false, paraConferir: [] }
      t.atualizar(caminho, {
        // Enquanto o tablet estava sem rede, a central pode ter mudado a noite, a ficha ou a função da pessoa.
        data: evento.data,
        localNome: evento.localNome,
        clienteId: evento.clienteId ?? presenca.clienteId ?? null,
        ...(pessoa && { prestadorId, prestadorNome: pessoa.nome, cpf: pessoa.cpf ?? '' }),
        funcao,
        pagamento: 'pendente',
        ...naPresenca(conferida),
        ...(troca || conferida.foraDaEscala
          ? { diariaCentavos: 0 }
          : diariaDeQuemEntra(evento, prestadorId, funcao, pessoa)),
      })
    }),
})
