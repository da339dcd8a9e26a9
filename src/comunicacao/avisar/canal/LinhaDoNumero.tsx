/*
 * Draws one WhatsApp number as a list row whose on/off state and purposes can be edited before
 * anything is sent. The edits live in a local draft, and the save button appears once that draft
 * differs from the stored number. Saving hands the draft to ajustarNumero. The exported wrapper
 * keys the inner row on the stored values, so a change in them mounts a fresh row and drops the
 * unsaved draft.
 */
import { Building2, MessageCircle } from 'lucide-react'
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { FINALIDADES, finalidades } from '../canais'
import type { NumeroDeWhatsApp } from '../tipos'
import { ajustarNumero } from './canalAcao'

interface Props {
  numero: NumeroDeWhatsApp
  /**
   * While false, the checkboxes are disabled, so no new draft can be started.
   */
  podeMudar: boolean
}

function Linha({ numero, podeMudar }: Props) {
  const { canal, rotulo, naOrigem, situacao } = numero
  // useState reads its argument at mount and ignores later props. The key set in LinhaDoNumero is
  // what brings new stored values into these two drafts; without it the row would go on showing
  // old ones.
  const [ativo, setAtivo] = useState(numero.ativo)
  const [escolhidas, setEscolhidas] = useState(numero.finalidades)
  const { gravar, gravando } = useGravacao()
  const Icone = canal === 'qr' ? Building2 : MessageCircle
  // Purposes are compared by membership, not by order. Unticking and reticking the first of two
  // turns [a, b] into [b, a], which still counts as unchanged and hides the button again.
  const mudou =
    ativo !== numero.ativo || finalidades.some(f => escolhidas.includes(f) !== numero.finalidades.includes(f))
  const salvar = () =>
    gravar(async () => {
      // The whole draft goes out, including the half that was not touched.
      await ajustarNumero(canal, { ativo, finalidades: escolhidas })
      return 'Gravado.'
    }, 'gravar')

  return (
    <li className={juntarClasses('py-3', (!ativo || !naOrigem) && 'apagado')}>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm">
        <Icone aria-hidden size={16} className="text-slate-500" />
        <span className="font-medium text-slate-900">{rotulo}</span>
        <Selo semPonto>{canal === 'qr' ? 'Não oficial (QR)' : 'Oficial (Meta)'}</Selo>
        {naOrigem ? (
          <Selo tom={situacao === 'Desconectado' ? 'atencao' : 'ok'}>{situacao}</Selo>
        ) : (
          <Selo tom="grave">não existe mais na conexão</Selo>
        )}
        <LinhaDeMarcar
          className="ml-auto"
          title={`${ativo ? 'Desligar' : 'Ligar'} ${rotulo}`}
          checked={ativo}
          disabled={gravando || !podeMudar}
          aoMudar={setAtivo}
        >
          {ativo ? 'Em uso' : 'Desligado'}
        </LinhaDeMarcar>
      </div>
      <div className="flex flex-wrap gap-x-6">
        {finalidades.map(finalidade => (
          <LinhaDeMarcar
            key={finalidade}
            checked={escolhidas.includes(finalidade)}
            disabled={gravando || !podeMudar}
            aoMudar={marcada =>
              setEscolhidas(atuais => (marcada ? [...atuais, finalidade] : atuais.filter(f => f !== finalidade)))
            }
          >
            {FINALIDADES[finalidade]}
          </LinhaDeMarcar>
        ))}
      </div>
      {canal === 'qr' && escolhidas.includes('transacional') && (
        <NotaDoFormulario tom="atencao">
          Aviso individual pelo número não oficial: mensagem para quem nunca falou com o chip é o que mais faz o
          WhatsApp bloquear o número.
        </NotaDoFormulario>
      )}
      {mudou && (
        <Botao className="mt-2" disabled={gravando} onClick={salvar}>
          {gravando ? 'Salvando…' : 'Salvar'}
        </Botao>
      )}
    </li>
  )
}

/** O que se escolhe fica aqui até "Salvar"; se outro administrador salvar antes, vale o que ele salvou. */
export const LinhaDoNumero = (props: Props) => (
  <Linha key={JSON.stringify([props.numero.ativo, props.numero.finalidades])} {...props} />
)
