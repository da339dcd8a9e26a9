/*
 * Shows one night in a window: the people still waiting for an answer on top, the current team
 * below, and a footer button that copies the team as text. Both lists are drawn straight from the
 * evento prop, with no local copy. An answer goes from a row's button through responder to
 * eventosAcao, and the event that comes back is handed to the parent by aoMudar, so the lists
 * change once the parent passes the new one in.
 */
import { Copy } from 'lucide-react'
import { useState } from 'react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { agoraEmMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { momentoDaNoite } from '../lancar/foraDaHora'
import { textoDaEquipe } from '../noite/mensagens'
import type { EventoNoCampo } from './eventoNoCampo'
import { eventosAcao } from './eventosAcao'
import { fraseDoServidor } from './fraseDoServidor'

/**
 * Keyed by the values of confirmacao and looked up without a fallback when the team is drawn, so a
 * new answer value needs an entry here too. The lookup never sees undefined, because the list
 * below reads a missing answer as 'pendente'.
 */
const RESPOSTAS = {
  confirmado: { nome: 'confirmou', tom: 'ok' },
  recusado: { nome: 'recusou', tom: 'grave' },
  convidado: { nome: 'convidado', tom: 'info' },
  pendente: { nome: 'sem resposta', tom: 'neutro' },
} as const

interface Props {
  evento: EventoNoCampo
  aoMudar: (evento: EventoNoCampo) => void
  aoFechar: () => void
}

/** Quem está na equipe da noite, e quem se ofereceu para ela. */
export function JanelaDaFila({ evento, aoMudar, aoFechar }: Props) {
  const notify = useToast()
  const { nomeExibicao } = useIdentidadeVisual()
  // Holds the prestadorId being answered, or an empty string when nobody is. Any id disables the
  // buttons of every row, not just that person's, so answers go one at a time.
  const [comQuem, setComQuem] = useState('')
  const { gravar } = useGravacao({ frase: erro => fraseDoServidor(erro, 'Não consegui atualizar a escala.') })
  // People already dismissed still come in evento.disponiveis, marked descartado; they are left
  // out of both the list and its count.
  const esperando = evento.disponiveis.filter(({ descartado }) => !descartado)

  async function responder(prestadorId: string, nome: string, entra: boolean) {
    // Set before the question about the reason can open, so the buttons stay disabled while the
    // reason is being typed as well as during the server call.
    setComQuem(prestadorId)
    await gravar(async () => {
      // Only putting someone in can need a reason, and only once momentoDaNoite says something
      // other than 'antes'. Dismissing goes straight to the server at any hour.
      const comecou = entra && momentoDaNoite(evento, agoraEmMs()) !== 'antes'
      const motivo = comecou
        ? await pedirTexto({
            titulo: `Pôr ${primeiroNome(nome)} numa noite que já começou?`,
            mensagem: 'Isto cria uma diária. Diga por que a pessoa entra agora.',
            rotulo: 'Motivo',
            minimo: 10,
            maximo: 300,
            confirmar: 'Escalar',
          })
        : undefined
      // The two empty values differ: undefined means no reason was needed and the call goes on,
      // while null from pedirTexto stops here, before anything reaches the server.
      if (motivo === null) return null
      const pessoa = { eventoId: evento.id, prestadorId }
      const { evento: mudado } = await eventosAcao(
        entra ? { acao: 'escalarDisponivel', ...pessoa, motivo } : { acao: 'descartarDisponivel', ...pessoa },
      )
      if (mudado) aoMudar(mudado)
      return entra ? `${primeiroNome(nome)} escalado(a).` : `${primeiroNome(nome)} fora desta noite.`
    })
    setComQuem('')
  }

  async function copiarLista() {
    // Only those who refused are left out; invited people and those without an answer stay in.
    // With three people of whom one refused, the text and the toast speak of two, while the
    // window's team title still counts three.
    const pessoas = evento.escalados.filter(({ confirmacao }) => confirmacao !== 'recusado')
    // This also catches a team in which everybody refused, not just an empty one.
    if (!pessoas.length) return notify('Ninguém escalado ainda.', 'error')
    // The name vagas here is the total number of places from precisa, not the list in
    // evento.vagas.
    const { localNome, nome: nomeEvento, data, horaChegada, horaInicio, precisa: vagas } = evento
    const texto = textoDaEquipe({
      empresa: nomeExibicao,
      localNome,
      nomeEvento,
      data,
      horaChegada,
      horaInicio,
      pessoas,
      vagas,
    })
    if (await copiarTexto(texto)) notify(`Lista copiada — ${pessoas.length} pessoa(s). Cole no grupo.`)
    else notify('Não consegui copiar a lista.', 'error')
  }

  return (
    <Janela
      open
      title={evento.nome || evento.localNome}
      subtitulo={`${evento.localNome} · ${diaBr(evento.data)}`}
      aoFechar={aoFechar}
      footer={
        <Botao variante="secundario" icone={<Copy aria-hidden size={16} />} onClick={() => void copiarLista()}>
          Copiar a equipe
        </Botao>
      }
    >
      <BlocoDaJanela titulo={`Esperando resposta: ${esperando.length}`}>
        {esperando.length ? (
          <ul className="divide-y divide-slate-200">
            {esperando.map(({ prestadorId, nome, funcao }) => (
              <li key={prestadorId} className="flex flex-wrap items-center gap-2 py-2">
                <span className="min-w-0 flex-1 basis-40">
                  <span className="block font-medium text-slate-900">{nome}</span>
                  <span className="text-sm text-slate-600">{funcao}</span>
                </span>
                <Botao disabled={!!comQuem} onClick={() => void responder(prestadorId, nome, true)}>
                  Escalar
                </Botao>
                <Botao
                  variante="secundario"
                  disabled={!!comQuem}
                  onClick={() => void responder(prestadorId, nome, false)}
                >
                  Dispensar
                </Botao>
              </li>
            ))}
          </ul>
        ) : (
          <p className="text-sm text-slate-600">Ninguém na fila agora.</p>
        )}
      </BlocoDaJanela>
      <BlocoDaJanela titulo={`Na equipe: ${evento.escalados.length} de ${evento.precisa}`}>
        <ul className="divide-y divide-slate-200 text-sm">
          {evento.escalados.map(({ prestadorId, nome, funcao, confirmacao = 'pendente' }) => (
            <li key={prestadorId} className="flex items-center gap-3 py-2">
              <span className="min-w-0 flex-1">
                {nome} <span className="text-slate-600">· {funcao}</span>
              </span>
              <Selo tom={RESPOSTAS[confirmacao].tom}>{RESPOSTAS[confirmacao].nome}</Selo>
            </li>
          ))}
        </ul>
      </BlocoDaJanela>
    </Janela>
  )
}
