/*
 * Records an exception that lets one person pick up a vehicle despite what the licence check says,
 * up to a chosen date and with a written reason. The dates offered are all derived from today, and
 * pendenciasDaLiberacaoDaCnh judges reason and date together, holding the button disabled until
 * both are accepted. The release is written to the person's document in frota_condutores, where
 * situacaoDoCondutor later reads its end date.
 */
import { useState } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { setItem } from '@/data/gravacao/itens'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { fraseDaFalha } from '../falhas'
import { MAXIMO_DE_DIAS_DA_LIBERACAO, pendenciasDaLiberacaoDaCnh } from '../regras/cnh'
import { MAXIMO_DO_MOTIVO } from '../regras/veiculo'
import type { PessoaDaFrota } from '../tipos'

interface Props {
  pessoa: PessoaDaFrota
  /** O que a trava diz dela hoje. */
  hojeDiz: string
  aoFechar: () => void
}

export function JanelaDeLiberar({ pessoa: { uid, nome }, hojeDiz, aoFechar }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  // Read on each render, so the limits of the date field and the pending items use the same day.
  const dia = hoje()
  // The last day that can be picked, counted from today and not from the licence's expiry.
  const ultimoDia = somarDias(dia, MAXIMO_DE_DIAS_DA_LIBERACAO)
  const [motivo, setMotivo] = useState('')
  // Starts at tomorrow, the day after dia; only the first render's value is used, so later renders
  // do not undo the user's choice.
  const [ate, setAte] = useState(somarDias(dia, 1))
  const { gravar, gravando } = useGravacao({
    frase: fraseDaFalha('Não foi possível liberar', 'só o Administrador libera a retirada'),
  })
  // Checks the raw reason and the date against today. The date field's min and max guide the
  // choice, while this list is what blocks the button.
  const pendencias = pendenciasDaLiberacaoDaCnh(motivo, ate, dia)

  async function liberar() {
    // The release stores who granted it, so it stops here when there is no actor.
    if (!ator) return notificar('Sua sessão não está aberta: entre de novo para liberar.', 'error')
    const feito = await gravar(async () => {
      // Taken once, so the release's em and the document's atualizadoEm carry the same instant.
      const em = agoraEmISO()
      // The document id is the person's uid, the same one gravarCnh uses, so licence and release
      // live in one record. The reason is trimmed before it is cut to the maximum, so outer spaces
      // do not use up the limit.
      await setItem('frota_condutores', uid, {
        liberacao: { porUid: ator.uid, porNome: ator.nome, motivo: motivo.trim().slice(0, MAXIMO_DO_MOTIVO), ate, em },
        atualizadoPorUid: ator.uid,
        atualizadoPorNome: ator.nome,
        atualizadoEm: em,
      })
      return `Retirada liberada para ${nome} até ${diaBr(ate)}.`
    })
    // Without a truthy result the window stays open and keeps the reason and date.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={`Liberar a retirada de ${nome}`}
      aoFechar={aoFechar}
      principal={{
        rotulo: `Liberar até ${diaBr(ate) || '—'}`,
        fazendo: 'Liberando…',
        gravando,
        disabled: pendencias.length > 0,
        aoClicar: liberar,
      }}
    >
      <div className="flex flex-col gap-4 text-sm">
        <p>
          A liberação vale só para esta pessoa, até a data; a retirada passa e vai para <b>Para conferir</b>. A trava
          continua ligada para todo o resto.
        </p>
        {hojeDiz && <p className="text-slate-600">Hoje: {hojeDiz}</p>}
        <CampoForm label="Motivo" required hint="Pelo menos 10 letras. Fica gravado com o seu nome e a hora.">
          <CaixaDeTexto
            value={motivo}
            maxLength={MAXIMO_DO_MOTIVO}
            placeholder="Ex.: CNH renovada no Detran em 25/11, documento novo chega pelo correio — comprovante conferido."
            aoMudar={setMotivo}
          />
        </CampoForm>
        <CampoForm
          label="Vale até"
          required
          hint={`No máximo ${MAXIMO_DE_DIAS_DA_LIBERACAO} dias (até ${diaBr(ultimoDia)}) — é para o caso de hoje, não para desligar a trava.`}
        >
          <CampoData value={ate} min={dia} max={ultimoDia} aoMudar={setAte} />
        </CampoForm>
        {pendencias.length > 0 && (
          <ul className="text-amber-800">
            {pendencias.map(pendencia => (
              <li key={pendencia}>• {pendencia}</li>
            ))}
          </ul>
        )}
      </div>
    </Janela>
  )
}
