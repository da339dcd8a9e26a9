/*
 * One row of the webhook list: address, state, scope, events, last delivery and the result of a
 * test just made. The last delivery and the test are judged by the same two helpers, chegou and
 * oQueHouve, so both call the same answers a success. Testing, editing and deleting are left to
 * the parent's callbacks.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import type { AcoesDasIntegracoes, Webhook } from '../contratos'
import { EVENTOS_DO_DOCUMENTO } from '../envelope/provas'
import type { EventoDoDocumento } from '../tipos'
import { ConfirmarAqui } from './ConfirmarAqui'

export type ResultadoDoTeste = AcoesDasIntegracoes['testarWebhook']['responde']

/**
 * Only the 2xx range counts as received: 204 does, 302 and 500 don't. With no status there was no
 * answer to count.
 */
const chegou = ({ status }: ResultadoDoTeste) => !!status && status >= 200 && status < 300
/**
 * The error text wins over the status; the dash appears only when both are missing.
 */
const oQueHouve = ({ status, erro }: ResultadoDoTeste): string => erro || `resposta ${status ?? '—'}`

/** Um acontecimento que esta página ainda não conhece mostra-se pelo nome. */
const rotuloDo = (evento: EventoDoDocumento): string => EVENTOS_DO_DOCUMENTO[evento] ?? evento

/**
 * Three outcomes: nothing sent yet, delivered, or failed with the reason. The success text can
 * print the status without a fallback because chegou has already required it.
 */
function UltimaEntrega({ ultimaEntrega }: Pick<Webhook, 'ultimaEntrega'>) {
  if (!ultimaEntrega) return <p className="text-sm text-slate-600">Nenhum aviso enviado ainda.</p>
  const quando = `Último aviso em ${dataHoraBr(ultimaEntrega.em)}: `
  return chegou(ultimaEntrega) ? (
    <p className="text-sm text-emerald-800">{`${quando}entregue (resposta ${ultimaEntrega.status})`}</p>
  ) : (
    <p className="text-sm break-words text-red-700">{quando + oQueHouve(ultimaEntrega)}</p>
  )
}

/**
 * ocupado blocks the row's actions while a change is under way; teste stays undefined until this
 * address has been tested.
 */
interface Props {
  webhook: Webhook
  ocupado: boolean
  /** O do último teste. */
  teste?: ResultadoDoTeste | undefined
  aoEditar: () => void
  aoTestar: () => void
  aoApagar: () => void
}

export function LinhaDoWebhook({ webhook, ocupado, teste, aoEditar, aoTestar, aoApagar }: Props) {
  const { url, ativo, escopo, pausadoAte, eventos, ultimaEntrega } = webhook
  // A failed test is announced as an alert, which interrupts a screen reader, and a good one as a
  // status, which waits its turn. A pause shows on its own, beside the Ligado or Desligado badge,
  // because it doesn't change ativo.
  return (
    <li className="flex flex-col gap-2 py-3">
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 font-medium break-all text-slate-900">{url}</p>
        <Selo tom={ativo ? 'ok' : 'neutro'}>{ativo ? 'Ligado' : 'Desligado'}</Selo>
      </div>
      <p className="text-sm text-slate-600">
        {escopo === 'todos'
          ? 'Avisa de todos os documentos da empresa (os da tela sem código de verificação nem SHA-256).'
          : 'Avisa só dos documentos criados pela API.'}
      </p>
      {pausadoAte && (
        <p className="text-sm text-amber-800">
          {`Pausado até ${dataHoraBr(pausadoAte)}: o endereço falhou várias vezes seguidas. Os avisos esperam na fila e voltam a sair sozinhos.`}
        </p>
      )}
      <p className="flex flex-wrap gap-1">
        {eventos.map(evento => (
          <Selo key={evento} semPonto>
            {rotuloDo(evento)}
          </Selo>
        ))}
      </p>
      <UltimaEntrega ultimaEntrega={ultimaEntrega ?? null} />
      {teste && (
        <Aviso gravidade={chegou(teste) ? 'certo' : 'impede'} papel={chegou(teste) ? 'status' : 'alert'}>
          {chegou(teste)
            ? `Teste: o seu sistema respondeu ${teste.status} — está recebendo.`
            : `Teste: ${oQueHouve(teste)}`}
        </Aviso>
      )}
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" disabled={ocupado} onClick={aoTestar}>
          Testar
        </Botao>
        <Botao variante="secundario" disabled={ocupado} onClick={aoEditar}>
          Editar
        </Botao>
        <ConfirmarAqui rotulo="Apagar" ocupado={ocupado} aoConfirmar={aoApagar} />
      </div>
    </li>
  )
}
