/*
 * Dialog in which the coordination records why a round's scheduled lap was not started or was left
 * incomplete. The status of the lap decides the type, and the type decides which reasons are
 * offered and what is stored. On confirming, registrar builds the pending item and the author,
 * hands both to justificarVolta and returns the sentence that reports success.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { justificarVolta } from '../fazer/justificarVolta'
import {
  chaveDaJustificativa,
  lugarDaVolta,
  MOTIVOS_INCOMPLETA,
  MOTIVOS_NAO_INICIADA,
  textoDaPendencia,
  tipoDaJustificativa,
} from '../programar/rondaProgramacao'
import type { Ronda } from '../tipos'
import type { VoltaParaJustificar } from './noite/MapaFundo'

interface Props {
  volta: VoltaParaJustificar
  ronda: Ronda
  aoFechar: () => void
}

/** A coordenação diz o motivo, também por cima da emergência que o vigilante registrou. */
export function JustificarVolta({ volta, ronda, aoFechar }: Props) {
  const { ator } = useAuth()
  const [motivo, setMotivo] = useState('')
  const [detalhe, setDetalhe] = useState('')
  const { data, hora, status, execId } = volta
  // Shared by the list of reasons, the sentence at the top and the saved record, so the three
  // agree. The value 'nao_iniciada' offers MOTIVOS_NAO_INICIADA; other values get
  // MOTIVOS_INCOMPLETA.
  const tipo = tipoDaJustificativa(status)

  async function registrar() {
    // Must come before the save. The error sentence of the dialog relies on the same test: with no
    // reason chosen it shows this refusal, otherwise the general failure to save.
    recusarSe(!motivo && 'Escolha o motivo.')
    // The key is built from round, date and time, which identify the lap. The place is asked for
    // the lap's own date, because a round can change client over time.
    const pendencia = {
      chave: chaveDaJustificativa(ronda.id, data, hora),
      rondaId: ronda.id,
      rondaNome: ronda.nome,
      ...lugarDaVolta(ronda, data),
      data,
      hora,
      tipo,
      execId,
    }
    const coordenacao = { uid: ator?.uid ?? '', nome: `${ator?.nome || 'Coordenação'} (coordenação)` }
    // A detail made of spaces is trimmed to nothing and goes as null. The await matters: if the
    // save fails, the success sentence below is not returned.
    await justificarVolta(pendencia, ronda, coordenacao, { motivo, detalhe: detalhe.trim() || null })
    return 'Justificativa registrada — o cliente já vê o motivo no portal.'
  }

  return (
    <JanelaDeAcao
      title="Justificar a volta"
      subtitulo={`${ronda.nome} · ${diaBr(data)}`}
      principal={{ rotulo: 'Registrar', oQueSeFazia: 'gravar a justificativa', fazer: registrar }}
      fraseDoErro={erro => (motivo ? 'Não consegui gravar a justificativa.' : mensagemDeErro(erro, ''))}
      aoFechar={aoFechar}
    >
      <p>{textoDaPendencia({ ...volta, tipo })}.</p>
      <CampoForm label="Motivo" required>
        <Selecao
          value={motivo}
          vazio="Escolha o motivo"
          opcoes={tipo === 'nao_iniciada' ? MOTIVOS_NAO_INICIADA : MOTIVOS_INCOMPLETA}
          aoEscolher={setMotivo}
        />
      </CampoForm>
      <CampoForm label="Detalhe">
        <CaixaDeTexto maxLength={500} value={detalhe} aoMudar={setDetalhe} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
