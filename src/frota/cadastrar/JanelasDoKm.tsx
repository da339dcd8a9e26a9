/*
 * Holds two dialogs for a car whose odometer reading does not fit: one lets the next inspection
 * bring an unexpected km, the other corrects the current km now. The first writes the release
 * straight onto the vehicle and can also remove it. The second checks the typed values locally and
 * then calls a server function, whose answer supplies the km shown at the end. In both, the action
 * ends with the sentence to show, and returns nothing when the form has errors.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { agoraEmMs, paraMs } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useAuth } from '@/sessao/contexto'
import { fraseDaFalha } from '../falhas'
import { validarCorrecaoDeKm } from '../regras/frota'
import { comMilhares } from '../regras/valores'
import { MAXIMO_DO_MOTIVO } from '../regras/veiculo'
import type { Veiculo } from '../tipos'

interface Props {
  veiculo: Veiculo
  aoFechar: () => void
}

/**
 * Counted after trimming, so ten spaces are worth zero. The error sentence below repeats the
 * number in its text and has to change along with it.
 */
const MINIMO_DO_MOTIVO = 10

/**
 * Takes an unknown value because a stored stamp may be absent or unreadable; paraMs returning null
 * picks the fallback phrase. Only the first comma is replaced, so a text like "10/06/2026, 08:30"
 * reads "10/06/2026 08:30" inside a sentence.
 */
const dataHoraDoCarimbo = (carimbo: unknown): string =>
  paraMs(carimbo) === null ? 'data não registrada' : dataHoraBr(carimbo).replace(', ', ' ')

/** Deixa a próxima vistoria do carro gravar um km menor, ou um salto. */
export function JanelaDeLiberarKm({ veiculo, aoFechar }: Props) {
  const { ator } = useAuth()
  const [motivo, setMotivo] = useState('')
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    motivo:
      motivo.trim().length < MINIMO_DO_MOTIVO && 'Escreva o motivo (pelo menos 10 letras): ele vai para o relatório.',
  }))
  const { liberacaoKm } = veiculo

  async function liberar() {
    if (cobrarErros()) return
    // Records who released it and why, next to the time. Without a signed-in actor both names are
    // empty, and the notice below then says "quem cuida da frota".
    const liberacao = {
      porUid: ator?.uid ?? '',
      porNome: ator?.nome ?? '',
      motivo: motivo.trim(),
      em: new Date(agoraEmMs()),
    }
    await updateItem('veiculos', veiculo.id, { liberacaoKm: liberacao })
    return 'Liberado: a próxima vistoria deste carro pode ter km menor, e o motivo vai para o relatório.'
  }
  // Cancelling writes null over the release and asks for no reason, so it skips cobrarErros on
  // purpose of its own flow: an empty reason field does not block it.
  async function cancelar() {
    await updateItem('veiculos', veiculo.id, { liberacaoKm: null })
    return 'Liberação cancelada.'
  }

  // The cancel button exists only while the car has a release. Confirming again in that case
  // replaces the earlier release with the new reason, author and time.
  return (
    <JanelaDeAcao
      title="Liberar km fora do esperado"
      subtitulo={veiculo.placa}
      aoFechar={aoFechar}
      fraseDoErro={fraseDaFalha('Não foi possível', 'sem a permissão de liberar km menor')}
      sair="Voltar"
      principal={{ rotulo: 'Liberar', oQueSeFazia: 'liberar o km', fazer: liberar }}
      outro={!!liberacaoKm && { rotulo: 'Cancelar a liberação', oQueSeFazia: 'cancelar', fazer: cancelar }}
    >
      <p>
        O carro está com {comMilhares(veiculo.kmAtual)} km. Com a liberação, a próxima vistoria pode trazer um km menor,
        ou muito maior: é para o painel que foi trocado, ou para a viagem longa.
      </p>
      {liberacaoKm && (
        <Aviso>
          Já está liberado por {liberacaoKm.porNome || 'quem cuida da frota'}, desde {dataHoraDoCarimbo(liberacaoKm.em)}
          : {liberacaoKm.motivo}
        </Aviso>
      )}
      <CampoForm label="Motivo" required error={erros.motivo}>
        <CaixaDeTexto value={motivo} maxLength={MAXIMO_DO_MOTIVO} aoMudar={setMotivo} />
      </CampoForm>
    </JanelaDeAcao>
  )
}

/**
 * The import appears only as a type, so it is erased when compiled: the browser gets the
 * function's name and its typed signature, without loading the server module.
 */
const corrigirKmDoVeiculo = noServidor<typeof import('../servidor/corrigirKmDoVeiculo.funcao')>('corrigirKmDoVeiculo')

export function JanelaDeCorrigirKm({ veiculo, aoFechar }: Props) {
  const { placa, kmAtual, historicoKm } = veiculo
  const [km, setKm] = useState('')
  const [motivo, setMotivo] = useState('')
  // Worked out again on each render, so the errors and the submission both use the result for what
  // is typed now.
  const conferida = validarCorrecaoDeKm(kmAtual, { km, motivo })
  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    if (conferida.ok) return { km: null, motivo: null }
    // The validator gives one error at a time with no field attached. The word "motivo" in the
    // sentence decides where it appears, and anything else goes under the km, so rewording those
    // sentences can move an error to the wrong field.
    const doMotivo = /motivo/i.test(conferida.erro)
    return { km: !doMotivo && conferida.erro, motivo: doMotivo && conferida.erro }
  })

  async function corrigir() {
    // The second test also narrows the type: only an ok result carries the km and motivo sent
    // below, which are the validated values and not the raw text.
    if (cobrarErros() || !conferida.ok) return
    const feita = await corrigirKmDoVeiculo({ veiculoId: veiculo.id, km: conferida.km, motivo: conferida.motivo })
    // The old km comes from the vehicle as this dialog received it, the new one from the server's
    // answer.
    return `Km do ${placa} corrigido: ${comMilhares(kmAtual)} → ${comMilhares(feita.km)}. O motivo ficou no histórico do carro.`
  }

  return (
    <JanelaDeAcao
      title="Corrigir o km do carro"
      subtitulo={placa}
      aoFechar={aoFechar}
      fraseDoErro={fraseDaFalha('Não foi possível corrigir o km', 'sem a permissão')}
      principal={{ rotulo: 'Corrigir', oQueSeFazia: 'corrigir o km', fazer: corrigir }}
    >
      <p>
        O carro está com <b>{comMilhares(kmAtual)} km</b>. A vistoria que trouxe esta leitura fica corrigida também.
      </p>
      <CampoForm label="Km certo, do painel" required error={erros.km}>
        <CampoTexto value={km} inputMode="numeric" maxLength={7} aoMudar={texto => setKm(soDigitos(texto))} />
      </CampoForm>
      <CampoForm label="Motivo" required error={erros.motivo}>
        <CaixaDeTexto value={motivo} maxLength={MAXIMO_DO_MOTIVO} aoMudar={setMotivo} />
      </CampoForm>
      {historicoKm.length > 0 && (
        <details>
          <summary className="cursor-pointer font-medium">Correções anteriores ({historicoKm.length})</summary>
          <ul className="mt-2 flex flex-col gap-1.5">
            {historicoKm.map(({ de, para, motivo: porque, porNome, em }, i) => (
              <li key={i}>
                {dataHoraDoCarimbo(em)} · {comMilhares(de)} → {comMilhares(para)} · {porNome}: {porque}
              </li>
            ))}
          </ul>
        </details>
      )}
    </JanelaDeAcao>
  )
}
