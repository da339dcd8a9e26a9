/*
 * Leads from the tap on start to an identified guard, one step at a time. The early returns are
 * the steps, and their order is the rule: pending justifications first, then the guards' data,
 * then the face or the signature of the chosen person, and the list of people only while nobody is
 * chosen. No step number is stored; each render works out the step from the queue, the choice and
 * the reason for giving up on the face. Nothing is started here: the proof goes to aoIdentificar.
 */
import { ChevronRight, ScanFace, Signature } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { type EstadoDaLeitura, oQueFaltaLer } from '@/data/leituras/estado'
import { AutorizacaoFacial } from '@/data/rosto/AutorizacaoFacial'
import type { PorqueSemRosto } from '@/data/rosto/autorizacao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { textoDoMotivo } from '@/escalas/agenda/escalaDoDia'
import type { PendenciaDeJustificativa } from '../programar/rondaProgramacao'
import type { Ronda } from '../tipos'
import type { Identificacao } from './comecarRonda'
import { JustificarAntes } from './JustificarAntes'
import type { CandidatoDaRonda, GuardasDaRonda } from './quemPodeIniciar'

interface Props {
  ronda: Ronda
  guardas: GuardasDaRonda
  leitura: EstadoDaLeitura
  pendencias: readonly PendenciaDeJustificativa[]
  /**
   * Receives the person and the proof together; the caller does the actual start and is expected
   * to take this window away.
   */
  aoIdentificar: (guarda: CandidatoDaRonda, identificacao: Identificacao) => Promise<unknown>
  aoFechar: () => void
}

/** Do toque em "Iniciar" à volta: o que ficou por justificar, quem a faz, e a prova de que é ele. */
export function InicioDaRonda({ ronda, guardas, leitura, pendencias, aoIdentificar, aoFechar }: Props) {
  // A fila é a de quando se tocou: cada resposta já gravada sai da lista ao vivo.
  const [fila, setFila] = useState(pendencias)
  const { escalados, outros, motivo } = guardas
  // Those on duty come first, and the single-person shortcut below counts both groups.
  const todos = [...escalados, ...outros]
  const [escolhido, setEscolhido] = useState<CandidatoDaRonda | null>(null)
  // With exactly one candidate the choice makes itself and the list is not shown; with two or more
  // it stays null until someone is tapped.
  const guarda = escolhido ?? (todos.length === 1 ? todos[0]! : null)
  // Filled when the person leaves the face step. From then on the signature is asked for, and the
  // reason travels with it.
  const [semRosto, setSemRosto] = useState<PorqueSemRosto>()
  // Undefined once the queue is empty, which opens the way to the next steps. The key on the chave
  // below remounts the form for each item, so the motive typed for one does not carry over to the
  // next.
  const [pendencia] = fila

  if (pendencia)
    return (
      <JustificarAntes
        key={pendencia.chave}
        pendencia={pendencia}
        ronda={ronda}
        faltam={fila.length}
        aoJustificar={() => setFila(([, ...resto]) => resto)}
        aoFechar={aoFechar}
      />
    )

  // Shared by the waiting window and the list, so the title does not change when the reading ends.
  const quem = { open: true, title: 'Quem vai fazer a ronda?', subtitulo: ronda.nome, aoFechar: aoFechar }
  // Must come before the use of guarda: a half-read list holding one person would choose that
  // person by itself.
  if (oQueFaltaLer(leitura))
    return (
      <Janela {...quem} footer={<BotaoCancelar />}>
        <AguardarLeitura leitura={leitura} oQue="quem pode começar esta ronda">
          {null}
        </AguardarLeitura>
      </Janela>
    )

  // A missing or empty descriptor skips the camera and falls through to the signature. Confidence
  // is one minus the distance, floored at zero: a distance of 0.35 gives 0.65, and 1.2 gives 0
  // instead of a negative number.
  if (guarda?.descriptor?.length && !semRosto)
    return (
      <AutorizacaoFacial
        titulo={guarda.nome}
        subtitulo="Olhe para a câmera para confirmar o rosto."
        autorizadores={[{ ...guarda, descriptor: guarda.descriptor }]}
        aoConfirmar={({ distancia }) =>
          void aoIdentificar(guarda, { autenticacao: 'facial', confiancaFacial: Math.max(0, 1 - distancia) })
        }
        saida={{ texto: 'Assinar em vez do rosto', aoSair: setSemRosto }}
        aoCancelar={aoFechar}
      />
    )
  // Reached by those with no face on record, with semRosto undefined, and by those who left the
  // camera, with their reason in it.
  if (guarda)
    return (
      <AssinaturaPad
        titulo={guarda.nome}
        subtitulo="Assine com o dedo no quadro para iniciar a ronda."
        confirmarLabel="Confirmar ✔"
        aoConfirmar={rubricaDataUrl => aoIdentificar(guarda, { autenticacao: 'rubrica', rubricaDataUrl, semRosto })}
        aoCancelar={aoFechar}
      />
    )

  // From here on nobody is chosen: either there are several candidates or there are none. The
  // explanation may appear along with people, so it does not depend on the list being empty.
  const explicacao = textoDoMotivo(motivo)
  return (
    <Janela {...quem} footer={<BotaoCancelar />}>
      <div className="flex flex-col gap-3">
        {explicacao && <Aviso gravidade="info">{explicacao}</Aviso>}
        {!todos.length && (
          <Aviso>Ninguém pode começar esta ronda neste telefone. Peça à central que confira os vigilantes dela.</Aviso>
        )}
        <Lista titulo={escalados.length ? 'Em serviço agora' : ''} pessoas={escalados} aoEscolher={setEscolhido} />
        <Lista
          titulo={escalados.length && outros.length ? 'Outros do posto' : ''}
          pessoas={outros}
          aoEscolher={setEscolhido}
        />
      </div>
    </Janela>
  )
}

interface PropsDaLista {
  titulo: string
  pessoas: readonly CandidatoDaRonda[]
  aoEscolher: (pessoa: CandidatoDaRonda) => void
}

/**
 * Draws nothing for an empty group, title aside, which is why the callers above pass an empty
 * title when a group has nobody. The second group is titled only when the first is there too,
 * since otherwise there is nothing to tell it apart from.
 */
const Lista = ({ titulo, pessoas, aoEscolher }: PropsDaLista) => (
  <>
    {titulo && <h4 className="text-sm font-semibold text-slate-900">{titulo}</h4>}
    {pessoas.map(pessoa => (
      <button
        key={pessoa.funcionarioId}
        type="button"
        onClick={() => aoEscolher(pessoa)}
        className="flex min-h-14 items-center gap-3 rounded-lg border border-slate-200 bg-white px-3 py-2 text-left hover:bg-slate-50"
      >
        {pessoa.descriptor ? (
          <ScanFace aria-hidden size={20} className="shrink-0 text-slate-500" />
        ) : (
          <Signature aria-hidden size={20} className="shrink-0 text-slate-500" />
        )}
        <span className="min-w-0 flex-1">
          <span className="block font-medium text-slate-900">{pessoa.nome}</span>
          <span className="block text-sm text-slate-600">
            {pessoa.descriptor ? 'Confirma pelo rosto' : 'Confirma pela assinatura'}
          </span>
        </span>
        <ChevronRight aria-hidden size={18} className="shrink-0 text-slate-500" />
      </button>
    ))}
  </>
)
