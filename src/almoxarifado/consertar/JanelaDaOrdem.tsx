/*
 * Shows one repair order in a window and lets the user change its promised date, quote, supplier
 * number and defect, or cancel it. The order becomes a form-shaped draft; the fields change that
 * draft, and saving turns both the saved and the edited values back into the stored shape before
 * writing the edit. Cancelling takes a separate path that asks for confirmation first and ignores
 * the draft. Both paths go through the same gravar, so they share one busy flag and one error
 * text, and either closes the window only when gravar returns something truthy.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { OrdemDeManutencao } from '../tipos'
import { cancelarOrdem } from './gravarOrdens'
import { fraseDaOs } from './ordens'

interface Props {
  ordem: OrdemDeManutencao
  aoFechar: () => void
  aoAbrirBem: () => void
}

/**
 * The inputs work with plain values, so null or undefined becomes an empty string, or 0 for the
 * quote. An order with no promised date therefore enters the form with prazo ''.
 */
const doFormulario = ({ prazo, orcamentoCentavos, numeroFornecedor, defeito }: OrdemDeManutencao) => ({
  prazo: prazo ?? '',
  orcamentoCentavos: orcamentoCentavos ?? 0,
  numeroFornecedor: numeroFornecedor ?? '',
  defeito: defeito ?? '',
})
type Combinado = ReturnType<typeof doFormulario>
/**
 * Undoes the date default on the way out: prazo '' is written as null, while '2025-03-12' passes
 * unchanged. The other fields keep their form values, so an empty defeito goes out as ''.
 */
const comoSeGrava = ({ prazo, ...resto }: Combinado) => ({ ...resto, prazo: prazo || null })

/** O que se combinou com a assistência: o prazo novo, o orçamento que chegou depois. */
export function JanelaDaOrdem({ ordem, aoFechar, aoAbrirBem }: Props) {
  const { form, mudar, alterado, salvo } = useRascunho(() => doFormulario(ordem))
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ mostrarErro: setErro })
  // Merges into the draft that is current when the update runs, so each field hands over only its
  // own key and the others keep their values.
  const trocar = (campos: Partial<Combinado>) => mudar(atual => ({ ...atual, ...campos }))

  async function salvar() {
    const feito = await gravar(async () => {
      // Both sides pass through comoSeGrava, so an untouched empty date is null in both and does
      // not look like an edit.
      await gravarEdicao('patrimonio_os', ordem.id, comoSeGrava(salvo), comoSeGrava(form))
      return 'Ordem atualizada.'
    }, 'salvar a ordem')
    if (feito) aoFechar()
  }
  async function cancelar() {
    const certeza = await pedirConfirmacao({
      titulo: 'Cancelar esta ordem?',
      mensagem: 'Ela sai da fila e do desempenho da assistência. O bem continua registrado onde está.',
      tom: 'perigo',
      confirmar: 'Cancelar a ordem',
      cancelar: 'Voltar',
    })
    // Declining ends here, before anything is written, and the window stays open with its draft.
    if (!certeza) return
    const feito = await gravar(async () => {
      await cancelarOrdem(ordem)
      return 'Ordem cancelada.'
    }, 'cancelar a ordem')
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={`${ordem.patrimonio} · ${ordem.categoria}`}
      subtitulo={fraseDaOs(ordem, hoje())}
      alterada={alterado}
      aoFechar={aoFechar}
      footer={
        <>
          <Botao variante="fantasma" disabled={gravando} onClick={cancelar}>
            Cancelar a ordem
          </Botao>
          <Botao variante="fantasma" onClick={aoAbrirBem}>
            Abrir a ficha
          </Botao>
        </>
      }
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario minimo="10rem">
          <CampoForm label="Prometido para">
            <CampoData value={form.prazo} aoMudar={prazo => trocar({ prazo })} />
          </CampoForm>
          <CampoForm label="Orçamento">
            <CampoDinheiro
              valueCents={form.orcamentoCentavos}
              aoMudar={orcamentoCentavos => trocar({ orcamentoCentavos })}
            />
          </CampoForm>
          <CampoForm label="Nº da ordem deles">
            <CampoTexto
              value={form.numeroFornecedor}
              maxLength={60}
              aoMudar={numeroFornecedor => trocar({ numeroFornecedor })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <CampoForm label="Defeito">
          <CaixaDeTexto value={form.defeito} rows={2} maxLength={300} aoMudar={defeito => trocar({ defeito })} />
        </CampoForm>
        {erro && (
          <p role="alert" className="text-sm text-red-700">
            {erro}
          </p>
        )}
      </div>
    </Janela>
  )
}
