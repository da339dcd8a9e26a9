/*
 * Collects what is needed to send a document to the trash: a reason, a retention category and a
 * typed confirmation word. The three fields form one request that problemasDaExclusao checks on
 * every render, and the button opens only when it reports no problem. The window also shows the
 * suggested retention period and whether the dossiê was downloaded.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import {
  AVISO_DA_PROVA,
  AVISO_DOS_PRAZOS,
  CATEGORIAS_DE_GUARDA,
  categoriaSugerida,
  DIAS_NA_LIXEIRA,
  MINIMO_DO_MOTIVO_DA_EXCLUSAO,
  PALAVRA_DE_CONFIRMACAO,
  type PedidoDeExclusao,
  problemasDaExclusao,
  tamanhoMaximoDoMotivoDaExclusao,
} from '../../envelope/guarda'
import type { CategoriaDeGuarda, Envelope, PrazoDeGuarda } from '../../tipos'
import { JanelaDoDocumento, type PropsDaJanela, RotuloComApoio } from './JanelaDoDocumento'

interface Props extends PropsDaJanela {
  envelope: Envelope
  prazos: readonly PrazoDeGuarda[]
  /**
   * Gets the same request that was checked, with the reason trimmed.
   */
  aoConfirmar: (pedido: PedidoDeExclusao) => void
}

export function JanelaDeExclusao({ envelope, prazos, aoConfirmar, ...janela }: Props) {
  const [motivo, setMotivo] = useState('')
  const [confirmacao, setConfirmacao] = useState('')
  // The suggestion is only the starting choice; a later change to the envelope does not overwrite
  // what the person picked.
  const [categoria, setCategoria] = useState<CategoriaDeGuarda>(categoriaSugerida(envelope))
  // Rebuilt on each render from the raw fields, so the check follows every keystroke.
  const pedido = { motivo, confirmacao, categoria }
  // Follows the selected category, so the hint changes as soon as another type is chosen.
  const anos = prazos.find(prazo => prazo.categoria === categoria)?.anos
  // Only informs: a missing dossiê shows a warning text but takes no part in the check that
  // enables the button.
  const { dossie } = envelope
  return (
    <JanelaDoDocumento
      {...janela}
      titulo="Excluir este documento?"
      rotulo="Excluir o documento"
      fazendo="Excluindo…"
      perigo
      vale={!problemasDaExclusao(pedido).length}
      aoConfirmar={() => aoConfirmar({ ...pedido, motivo: motivo.trim() })}
    >
      <p>
        O documento vai para a lixeira e os links param de funcionar na hora. Dá para restaurar por {DIAS_NA_LIXEIRA}{' '}
        dias; depois, os arquivos e os dados das pessoas são apagados de vez.
      </p>
      <Aviso gravidade="impede">{AVISO_DA_PROVA}</Aviso>
      <p>
        {dossie
          ? `Dossiê baixado em ${dataHoraBr(dossie.em)} por ${dossie.porNome}.`
          : 'Ninguém baixou ainda o dossiê deste documento: é a prova que fica com a empresa. Volte e use “Baixar o dossiê”.'}
      </p>
      <CampoForm
        label="Tipo de documento"
        hint={`Guarda sugerida: ${anos} ${CATEGORIAS_DE_GUARDA[categoria].base}. ${AVISO_DOS_PRAZOS}`}
      >
        <Selecao
          opcoes={CATEGORIAS_DE_GUARDA}
          value={categoria}
          aoEscolher={id => setCategoria(id as CategoriaDeGuarda)}
        />
      </CampoForm>
      <CampoForm
        label={<RotuloComApoio nome="Motivo" apoio={`obrigatório · mínimo ${MINIMO_DO_MOTIVO_DA_EXCLUSAO} letras`} />}
      >
        <CaixaDeTexto rows={2} maxLength={tamanhoMaximoDoMotivoDaExclusao} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
      <CampoForm label={`Para confirmar, digite ${PALAVRA_DE_CONFIRMACAO}`}>
        <CampoTexto autoComplete="off" value={confirmacao} aoMudar={setConfirmacao} />
      </CampoForm>
    </JanelaDoDocumento>
  )
}
