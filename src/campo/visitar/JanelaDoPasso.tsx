/*
 * Chooses the window for the step that is open and turns what it collects into a change for
 * `registrar`. The `tipo` of `aberto` picks camera, occurrence, summary or signature, and the
 * result passes through a builder from `passosDoPosto`. The camera closes before its write starts;
 * the other three windows close when the write answers true.
 */
import { CameraDeCampo } from '../checklists/camera/CameraDeCampo'
import { AssinaturaDoPosto, OcorrenciaNoPosto, ResumoDaVisita } from './JanelasDoPosto'
import { assinaturaColhida, fotosDaObrigacao, ocorrenciaVista, resumoEscrito } from './passosDoPosto'
import type { RotaNaRua } from './useRotaNaRua'
import type { ParadaDaRota, VisitaAoPosto } from './visitaEstado'

/**
 * `obrigacao` is an index into `visita.obrigacoes`, and `cabem` becomes the camera's `maximo`.
 */
export type PassoAberto = { parada: ParadaDaRota } & (
  | { tipo: 'fotos'; obrigacao: number; cabem: number }
  | { tipo: 'ocorrencia'; respondendo: boolean }
  | { tipo: 'resumo' | 'assinatura' }
)

interface Props {
  aberto: PassoAberto
  /**
   * May be undefined for photos and signature, which fall back to 'Foto' and null; the summary
   * needs it to be there.
   */
  visita: VisitaAoPosto | undefined
  supervisorNome: string
  naRua: Pick<RotaNaRua, 'ocupado' | 'obterGeo' | 'registrar'>
  aoFechar: () => void
}

/** Onde se faz o passo que não cabe num toque. Fecha-se quando ele fica registrado. */
export function JanelaDoPasso({ aberto, visita, supervisorNome, naRua, aoFechar }: Props) {
  const { parada } = aberto
  const { ocupado, obterGeo, registrar } = naRua
  // A false answer leaves the window mounted, with what was typed still in its state.
  const fecharSe = (feito: boolean) => feito && aoFechar()

  if (aberto.tipo === 'fotos')
    return (
      <CameraDeCampo
        titulo={visita?.obrigacoes[aberto.obrigacao]?.nome || 'Foto'}
        local={parada.postoNome}
        extra={`Supervisor: ${supervisorNome}`}
        obterGeo={obterGeo}
        maximo={aberto.cabem}
        aoTerminar={fotos => {
          aoFechar()
          void registrar(fotosDaObrigacao(parada, aberto.obrigacao, fotos))
        }}
        aoFechar={aoFechar}
      />
    )
  if (aberto.tipo === 'ocorrencia')
    return (
      <OcorrenciaNoPosto
        parada={parada}
        supervisorNome={supervisorNome}
        obterGeo={obterGeo}
        salvando={ocupado?.oQue === 'oc'}
        aoRegistrar={achado =>
          void registrar(ocorrenciaVista(parada, { ...achado, respondendo: aberto.respondendo })).then(fecharSe)
        }
        aoFechar={aoFechar}
      />
    )
  if (aberto.tipo === 'resumo')
    return (
      <ResumoDaVisita
        parada={parada}
        visita={visita!}
        salvando={ocupado?.oQue === 'resumo'}
        aoGuardar={resumo => void registrar(resumoEscrito(parada, resumo)).then(fecharSe)}
        aoFechar={aoFechar}
      />
    )
  // Only 'assinatura' gets this far, because the other three kinds have returned above.
  return (
    <AssinaturaDoPosto
      parada={parada}
      assinatura={visita?.assinaturaResponsavel ?? null}
      salvando={ocupado?.oQue === 'assinatura'}
      aoAssinar={assinatura => registrar(assinaturaColhida(parada, assinatura)).then(fecharSe)}
      aoFechar={aoFechar}
    />
  )
}
