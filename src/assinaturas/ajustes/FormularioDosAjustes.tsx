/*
 * Gives one part of the settings its own draft, validation and save bar. The draft starts from
 * config, and the function passed as children draws the fields with the draft, mudar and the
 * errors by field. Saving goes through cobrarErros first, then gravarEdicao, and the draft is let
 * go only after success.
 */
import type { ReactNode } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { type ErrosPorCampo, porCampo } from '@/data/ui/formulario/errosPorCampo'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import type { AssinaturasConfig } from '../tipos'
import { configParaEdicao, errosDaConfig } from './config'

/**
 * mudar takes just the fields that change, so a part that touches one entry of a list or map has
 * to pass that whole list or map.
 */
export interface PartesDoFormulario {
  form: AssinaturasConfig
  mudar: (mudanca: Partial<AssinaturasConfig>) => void
  erros: ErrosPorCampo<keyof AssinaturasConfig>
}

interface Props {
  config: AssinaturasConfig
  children: (partes: PartesDoFormulario) => ReactNode
}

/** Uma parte dos ajustes, que se salva sozinha: só o que se mudou nela vai ao servidor. */
export function FormularioDosAjustes({ config, children }: Props) {
  const { profile } = useAuth()
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(config)
  // Judges the draft and not the stored config, and covers every field, even those the current
  // part does not draw.
  const { erros, cobrarErros } = useErrosDoFormulario(() => porCampo(errosDaConfig(form)))
  const { gravar, gravando } = useGravacao()
  usePerguntaAoSair({ alterada: alterado, salvando: gravando })

  async function salvar() {
    if (cobrarErros()) return
    const salvou = await gravar(async () => {
      // The name of who saves travels in sempre, apart from the draft, and is null when there is
      // no profile.
      await gravarEdicao('config', 'assinaturas', aoAbrir, form, {
        criar: true,
        ler: configParaEdicao,
        sempre: { atualizadoPorNome: profile?.nome ?? null },
      })
      return 'Configurações salvas. Valem para os próximos envios.'
    }, 'salvar as configurações')
    // After a failed save the draft stays, so what was typed is kept and can be sent again.
    if (salvou) descartar()
  }

  return (
    <SecaoDaPagina className="flex flex-col gap-5">
      {children({ form, mudar, erros })}
      <BarraDeSalvar
        rotulo="Salvar"
        mudou={alterado}
        salvando={gravando}
        podeGravar
        aoSalvar={() => void salvar()}
        aoDescartar={descartar}
      />
    </SecaoDaPagina>
  )
}
