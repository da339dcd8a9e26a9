/*
 * Asks for the reason before a closed instalment is reopened and hands the text to the caller,
 * without writing anything itself. The caller decides when the window goes away, so it can stay up
 * while the write runs or after it fails.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { type ParcelaDoDecimo, ROTULOS_DAS_PARCELAS_DO_DECIMO } from '@/folha/decimo/decimoFechado'

interface Props {
  ano: number
  parcela: ParcelaDoDecimo
  gravando: boolean
  aoReabrir: (motivo: string) => void
  aoFechar: () => void
}

export function JanelaDeReabrir({ ano, parcela, gravando, aoReabrir, aoFechar }: Props) {
  // The text lives only as long as the window is mounted. `FechamentoDoDecimo` unmounts it on
  // closing, so each opening starts blank.
  const [motivo, setMotivo] = useState('')

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`Reabrir: ${ROTULOS_DAS_PARCELAS_DO_DECIMO[parcela]} de ${ano}`}
      sair="Voltar"
      principal={{
        rotulo: 'Reabrir',
        fazendo: 'Reabrindo…',
        gravando,
        disabled: motivo.trim().length < 5,
        variante: 'perigo',
        // The button unlocks by trimmed length, so "  ok  " counts as 2 characters and stays
        // blocked. The text goes out untrimmed, and `reabrir` trims it when saving.
        aoClicar: () => aoReabrir(motivo),
      }}
    >
      <p className="mb-4 text-sm text-slate-700">
        Os valores voltam a ser calculados com o cadastro e o ponto de hoje até você fechar de novo. Nada é apagado:
        quem reabriu e o motivo ficam gravados.
        {parcela === 'anual' &&
          ' Se o 13º já foi ao eSocial, o que mudar vai precisar de retificação na Central do eSocial depois de fechar de novo.'}
      </p>
      <CampoForm label="Por que reabrir?" hint="Escreva o motivo (pelo menos 5 letras).">
        <CaixaDeTexto
          value={motivo}
          maxLength={500}
          placeholder="Ex.: o salário de uma pessoa estava errado"
          aoMudar={setMotivo}
        />
      </CampoForm>
    </Janela>
  )
}
