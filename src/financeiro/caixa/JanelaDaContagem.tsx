/*
 * Records a cash count in two steps on one button. The first press checks the fields and reveals
 * how the counted amount compares with the balance; the second saves the count. A difference opens
 * a further field, where an explanation becomes mandatory. With params.contagemCega on, the
 * subtitle leaves out the expected balance, which is otherwise visible from the start.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useAuth } from '@/sessao/contexto'
import { conferirContagem, DIFERENCA_SEM_MOTIVO } from './contagem'
import { SEM_RESPONSAVEL } from './movimento'
import { type CaixaLido, gravarMovimentoDeCaixa } from './useCaixa'

export function JanelaDaContagem({ estado, params, aoFechar }: CaixaLido & { aoFechar: () => void }) {
  const { ator } = useAuth()
  // novoId runs once per opening of the window, so a second try after a failed save sends the same
  // key instead of a new one.
  const [chave] = useState(novoId)
  const [form, setForm] = useState({ contadoCentavos: 0, responsavel: ator?.nome ?? '', motivo: '' })
  const [conferiu, setConferiu] = useState(false)
  const mudar = (campos: Partial<typeof form>) => setForm({ ...form, ...campos })
  // Recomputed on every render, so changing the amount after the check updates the sentence, the
  // notices and the need for a reason at once.
  const contagem = conferirContagem({ ...form, esperadoCentavos: estado.saldoCentavos, params })

  // The reason is demanded only after the comparison was shown, since its field doesn't exist
  // before that. Spaces alone count as empty.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    contadoCentavos: contagem.erro,
    responsavel: !form.responsavel.trim() && SEM_RESPONSAVEL,
    motivo: conferiu && contagem.diferencaCentavos !== 0 && !form.motivo.trim() && DIFERENCA_SEM_MOTIVO,
  }))

  async function seguir() {
    if (cobrarErros()) return
    // The first valid press stops here and saves nothing. With a balance of 1,140.00 and 1,100.00
    // typed, it shows the difference of 40.00, and the next press is refused until a reason is
    // given.
    if (!conferiu) return void setConferiu(true)
    const movimento = { ...form, tipo: 'contagem' } as const
    return (await gravarMovimentoDeCaixa({ chave, contaId: estado.contaId, movimento })).texto
  }

  return (
    <JanelaDeAcao
      title="Contar o dinheiro"
      subtitulo={
        params.contagemCega
          ? 'Conte primeiro: o valor do sistema só aparece depois.'
          : `O sistema espera ${formatarCentavos(estado.saldoCentavos)}.`
      }
      aoFechar={aoFechar}
      principal={{ rotulo: conferiu ? 'Registrar a contagem' : 'Conferir', oQueSeFazia: 'a contagem', fazer: seguir }}
    >
      <CampoForm label="Quanto há na gaveta" required error={erros.contadoCentavos}>
        <CampoDinheiro valueCents={form.contadoCentavos} aoMudar={contadoCentavos => mudar({ contadoCentavos })} />
      </CampoForm>
      <CampoForm label="Quem está com o dinheiro" required error={erros.responsavel}>
        <CampoTexto value={form.responsavel} maxLength={120} aoMudar={responsavel => mudar({ responsavel })} />
      </CampoForm>
      {conferiu && (
        <Aviso gravidade={contagem.diferencaCentavos ? 'atencao' : 'certo'} papel="status">
          <p className="font-semibold">{contagem.frase}</p>
          {contagem.avisos.map(aviso => (
            <p key={aviso} className="mt-1">
              {aviso}
            </p>
          ))}
        </Aviso>
      )}
      {conferiu && contagem.diferencaCentavos !== 0 && (
        <CampoForm label="O que você encontrou" required error={erros.motivo}>
          <CampoTexto value={form.motivo} maxLength={500} aoMudar={motivo => mudar({ motivo })} />
        </CampoForm>
      )}
    </JanelaDeAcao>
  )
}
