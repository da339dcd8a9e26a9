/*
 * Edits the steps of one collection schedule: on or off, how many days from the due date, and
 * through which channels. It holds no copy of the steps; each change builds a new list and hands
 * it to the parent, which sends it back as a prop.
 */
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { EtapaDaRegua } from '@/folha/parametros/cobrancaAutomatica'
import { alternarCanal, comOsDias, limitesDosDias, quandoDaEtapa, ROTULOS_DO_TOM } from '../regua'

interface Props {
  etapas: readonly EtapaDaRegua[]
  /**
   * Receives the whole list, not just the step that changed.
   */
  aoMudar: (etapas: EtapaDaRegua[]) => void
  /** Ausente: ainda não se leu. */
  whatsappConectado: boolean | undefined
}

export function EditorDasEtapas({ etapas, aoMudar, whatsappConectado }: Props) {
  // WhatsApp can be toggled only when the connection is known to exist. Not connected and not yet
  // known both disable the button, but the hint tells them apart.
  const canais = [
    { canal: 'email', rotulo: 'E-mail', dica: 'Cobrar por e-mail', ligavel: true },
    {
      canal: 'whatsapp',
      rotulo: 'Zap',
      ligavel: whatsappConectado === true,
      dica: whatsappConectado
        ? 'Cobrar também pelo WhatsApp'
        : whatsappConectado === false
          ? 'Conecte o número do WhatsApp (Painel do Dono → WhatsApp) para usar este canal.'
          : 'Ainda não se sabe se o número do WhatsApp está conectado.',
    },
  ] as const
  return (
    <ul className="divide-y divide-slate-100">
      {etapas.map((etapa, i) => {
        // `with` copies the array and replaces position `i`, so the list in the props is left
        // untouched.
        const trocar = (nova: EtapaDaRegua) => aoMudar(etapas.with(i, nova))
        return (
          <li key={i} className={`flex flex-wrap items-center gap-2 py-1 ${etapa.ativo ? '' : 'apagado'}`}>
            <div className="min-w-48 flex-1">
              <LinhaDeMarcar
                checked={etapa.ativo}
                detalhe={quandoDaEtapa(etapa)}
                aoMudar={ativo => trocar({ ...etapa, ativo })}
              >
                {ROTULOS_DO_TOM[etapa.tom]}
              </LinhaDeMarcar>
            </div>
            {etapa.dias !== 0 && (
              <div className="w-20">
                <CampoTexto
                  type="number"
                  aria-label={`Dias da etapa ${i + 1}`}
                  {...limitesDosDias(etapa)}
                  defaultValue={etapa.dias}
                  aoMudar={texto => trocar(comOsDias(etapa, texto))}
                  onBlur={({ target }) => {
                    // The field is uncontrolled, so the typed text stays while the person is still
                    // writing. On leaving, it is replaced by the days the step really holds, which
                    // may differ from what was typed. The step of day 0 has no such field, so it
                    // stays on the due date.
                    target.value = String(etapa.dias)
                  }}
                />
              </div>
            )}
            {canais.map(({ canal, rotulo, dica, ligavel }) => (
              <Botao
                key={canal}
                title={dica}
                disabled={!ligavel}
                aria-pressed={etapa.canais.includes(canal)}
                variante={etapa.canais.includes(canal) ? 'secundario' : 'fantasma'}
                onClick={() => trocar(alternarCanal(etapa, canal))}
              >
                {rotulo}
              </Botao>
            ))}
          </li>
        )
      })}
    </ul>
  )
}
