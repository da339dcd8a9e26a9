/*
 * Draws the window that confirms a person by face or by photo. The hook owns the camera, the phase
 * and the final result, which it is given aoTerminar to deliver. This component turns the phase
 * into a title, messages and buttons, and asks for a reason when the photo is skipped. Closing the
 * window goes through aoCancelar and yields no result.
 */
import { Camera } from 'lucide-react'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { MAIOR_MOTIVO_DA_PROVA } from '../saldos/comprovacao'
import { rotulosDoRosto } from '../saldos/vocabulario'
import type { ResultadoDoPasso } from './decisaoDoRosto'
import { type PessoaDoPasso, useJanelaDoRosto } from './useJanelaDoRosto'

interface Props {
  /**
   * False asks for a photo only, without the instruction to look at the camera.
   */
  comRosto: boolean
  /**
   * 'autor' is the person using the screen, addressed directly in the title; 'recebe' is named in
   * it.
   */
  de: 'recebe' | 'autor'
  pessoa: PessoaDoPasso
  aoTerminar: (resultado: ResultadoDoPasso) => void
  aoCancelar: () => void
}

/**
 * The role counts only when a face is asked for: without one, 'autor' and 'recebe' both get "Foto
 * de" and the name.
 */
function tituloDaJanela({ comRosto, de, pessoa }: Pick<Props, 'comRosto' | 'de' | 'pessoa'>): string {
  if (!comRosto) return `Foto de ${pessoa.nome}`
  return de === 'autor' ? 'Confirme que é você' : `Rosto de ${pessoa.nome}`
}

export function JanelaDoRosto({ comRosto, de, pessoa, aoTerminar, aoCancelar }: Props) {
  const janela = useJanelaDoRosto({ comRosto, pessoa, aoTerminar })
  const { fase, mensagem, situacao, viuOutro, confirmacao } = janela

  // There are two ways out without a photo. With no camera the reason comes from the confirmation,
  // or is 'sem câmera' if that has none, and no question is asked. In the photo phase the person
  // has to write it.
  async function semFoto() {
    // Sem câmera, o motivo já se sabe.
    if (fase === 'sem-camera') return janela.seguirSemFoto(confirmacao?.motivo ?? 'sem câmera')
    // The lower limit of 3 characters asks for a real reason, and the upper one is the shared
    // limit for the proof.
    const motivo = await pedirTexto({
      titulo: 'Por que sem foto?',
      mensagem: 'Fica gravado com o registro.',
      rotulo: 'Motivo',
      confirmar: 'Seguir sem foto',
      minimo: 3,
      maximo: MAIOR_MOTIVO_DA_PROVA,
    })
    // A null answer means no reason was given, so the window stays in the photo phase. Otherwise
    // the trimmed text ends the step through the hook.
    if (motivo !== null) janela.seguirSemFoto(motivo.trim())
  }

  // Each phase has its own way forward: 'lendo' can fall back to the photo, 'foto' can take it or
  // skip it, and 'sem-camera' can only skip, which is why that button becomes the primary one
  // there.
  return (
    <Janela
      open
      title={tituloDaJanela({ comRosto, de, pessoa })}
      aoFechar={aoCancelar}
      footer={
        <>
          <BotaoCancelar />
          {fase === 'lendo' && (
            <Botao variante="secundario" onClick={janela.desistirDoRosto}>
              Seguir só com a foto
            </Botao>
          )}
          {(fase === 'foto' || fase === 'sem-camera') && (
            <Botao variante={fase === 'foto' ? 'secundario' : 'primario'} onClick={semFoto}>
              Seguir sem foto
            </Botao>
          )}
          {fase === 'foto' && (
            <Botao icone={<Camera aria-hidden size={16} />} onClick={janela.tirarFoto}>
              Tirar a foto
            </Botao>
          )}
        </>
      }
    >
      <div className="mx-auto flex max-w-xs flex-col gap-3">
        {comRosto && fase !== 'sem-camera' && (
          <p className="text-center text-sm text-slate-600">Olhe para a câmera, com o rosto inteiro na moldura.</p>
        )}
        {fase === 'foto' && confirmacao && (
          <Aviso>
            {rotulosDoRosto[confirmacao.resultado]}
            {confirmacao.motivo && ` (${confirmacao.motivo})`}.
          </Aviso>
        )}
        {fase === 'lendo' && viuOutro && <Aviso>Este rosto não é de {pessoa.nome}.</Aviso>}
        {fase !== 'sem-camera' && <VisorDoRosto videoRef={janela.videoRef} situacao={situacao} emPe />}
        <Dito className="min-h-12 text-center font-medium">{mensagem}</Dito>
      </div>
    </Janela>
  )
}
