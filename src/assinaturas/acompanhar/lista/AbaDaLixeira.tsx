/*
 * Lists the documents in the trash, with the days each has left and a button to restore it. The
 * documents come from props, while the judicial holds are read here, and both readings must
 * succeed before the list appears. A held document shows a seal instead of the countdown.
 * Restoring goes through gravar, and the id in restaurando links the running call to its row.
 */
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr, quantidadeComNome } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { clienteDeAssinaturas } from '../../cliente'
import { DIAS_NA_LIXEIRA, guardadoPorProcesso } from '../../envelope/guarda'
import { linkDoEnvelope, tituloDo } from '../../envelope/situacao'
import type { Envelope } from '../../tipos'
import { diasQueRestam } from '../diasQueRestam'
import { erroDaAcao } from '../erroDaAcao'

/**
 * The limit is inclusive: 3 days left shows the serious tone, 4 the neutral one.
 */
const DIAS_EM_VERMELHO = 3

const HistoricoDeExclusoes = () => <LinkDeRota to="/app/assinaturas-eliminados">histórico de exclusões</LinkDeRota>

interface PropsDaLinha {
  envelope: Envelope
  agora: string
  /**
   * Under a judicial hold: the countdown is hidden and restoring stays available.
   */
  guardado: boolean
  /** O id do que se restaura agora. */
  restaurando: string
  aoRestaurar: () => void
}

function LinhaDaLixeira({ envelope, agora, guardado, restaurando, aoRestaurar }: PropsDaLinha) {
  const { id, lixeira } = envelope
  // Measured against the time received from the tab, so every row counts from the same instant.
  const dias = diasQueRestam(lixeira, agora)
  // At 0 days an ordinary document shows "sendo apagado" and loses the button; a held one can
  // still be restored, because its deadline does not erase it.
  const podeRestaurar = dias > 0 || guardado
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3 text-sm">
      <div className="min-w-0 flex-1 basis-64">
        <p className="flex flex-wrap items-center gap-x-2 font-medium break-words text-slate-900">
          {tituloDo(envelope)}
          {guardado && <Selo tom="atencao">guardado por processo — não será apagado</Selo>}
        </p>
        <p className="text-xs break-words text-slate-600">
          Excluído em {dataHoraBr(lixeira?.em)}
          {lixeira?.porNome && ` por ${lixeira.porNome}`}
          {lixeira?.motivo && ` · ${lixeira.motivo}`}
        </p>
      </div>
      {!guardado && (
        <Selo tom={dias <= DIAS_EM_VERMELHO ? 'grave' : 'neutro'}>
          {dias ? `apagado de vez em ${quantidadeComNome(dias, 'dia', 'dias')}` : 'sendo apagado'}
        </Selo>
      )}
      <LinkDeRota to={linkDoEnvelope(id)} className="alvo inline-flex items-center font-medium text-marca-700">
        Abrir
      </LinkDeRota>
      {podeRestaurar && (
        <Botao variante="secundario" disabled={!!restaurando} onClick={aoRestaurar}>
          {restaurando === id ? 'Restaurando…' : 'Restaurar'}
        </Botao>
      )}
    </li>
  )
}

/**
 * carregando and erro describe the reading of the documents only; the tab combines them with the
 * reading of the holds.
 */
interface Props {
  /** Os que estão na lixeira. */
  envelopes: readonly Envelope[]
  carregando: boolean
  erro: Error | null
}

export function AbaDaLixeira({ envelopes, ...dosDocumentos }: Props) {
  // Contra a hora em que a aba se abriu.
  const [agora] = useState(agoraEmISO)
  const guardas = useCollection('assinaturas_guardas')
  // Sem as guardas, um documento que nenhuma data apaga apareceria como "sendo apagado".
  const carregando = dosDocumentos.carregando || guardas.carregando
  // The documents' error comes first when both readings fail. A failure also takes precedence over
  // loading, so the skeleton does not hide it.
  const falha = dosDocumentos.erro ?? guardas.erro
  // Holds one id, not a set: any value disables the button on every row, but only the matching row
  // reads "Restaurando…".
  const [restaurando, setRestaurando] = useState('')
  const [erro, setErro] = useState('')
  // A failed restore fills erro, shown above the list; it is kept apart from falha, which replaces
  // the list altogether.
  const { gravar } = useGravacao({ frase: erroDaAcao, mostrarErro: setErro })

  // Changes nothing in the list itself: the row leaves when the envelopes prop no longer brings
  // the document.
  async function restaurar(id: string) {
    setRestaurando(id)
    // The server's own message is what gravar receives on success; the second argument names the
    // action for the error phrase.
    await gravar(async () => {
      const { mensagem } = await clienteDeAssinaturas.agir(id, 'restaurarDaLixeira', {})
      return mensagem
    }, 'restaurar da lixeira')
    setRestaurando('')
  }

  // Puts the earliest deletion date first, comparing the dates as text. toSorted returns a new
  // array, which matters because envelopes is a readonly prop that sort would reorder in place.
  const emOrdem = envelopes.toSorted((a, b) => (a.lixeira?.apagarEm ?? '').localeCompare(b.lixeira?.apagarEm ?? ''))
  return (
    <div className="flex flex-col gap-3">
      <Aviso gravidade="info">
        O que foi excluído fica aqui por {DIAS_NA_LIXEIRA} dias: os links de quem assina já não funcionam e o documento
        não aparece nas listas. Dentro do prazo, dá para restaurar. Depois, os arquivos e os dados das pessoas são
        apagados de vez — o registro da exclusão fica no <HistoricoDeExclusoes />.
      </Aviso>
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {falha ? (
        <Aviso gravidade="impede" papel="alert">
          Não consegui ler a lixeira: {mensagemDeErro(falha, 'ler a lixeira')}
        </Aviso>
      ) : carregando ? (
        <Esqueleto linhas={3} altura="h-14" />
      ) : (
        <Painel>
          {emOrdem.length ? (
            <ul aria-label="Na lixeira" className="divide-y divide-slate-200">
              {emOrdem.map(envelope => (
                <LinhaDaLixeira
                  key={envelope.id}
                  envelope={envelope}
                  agora={agora}
                  guardado={guardadoPorProcesso(envelope, guardas.data)}
                  restaurando={restaurando}
                  aoRestaurar={() => void restaurar(envelope.id)}
                />
              ))}
            </ul>
          ) : (
            <MensagemVazia message="A lixeira está vazia." />
          )}
        </Painel>
      )}
      <p className="text-xs text-slate-600">
        Quem excluiu, quando, o motivo e quem baixou o pacote ficam no <HistoricoDeExclusoes />.
      </p>
    </div>
  )
}
