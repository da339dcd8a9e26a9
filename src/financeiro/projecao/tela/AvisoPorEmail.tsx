/*
 * Shows and saves the settings of the reserve e-mail: who receives it and how many days separate
 * two notices. The form edits a draft over the saved alert, and saving turns both the opening
 * values and the current ones into the same stored shape, so that gravarEdicao receives a before
 * and an after. There is no switch for the notice: it is on exactly when the text yields at least
 * one e-mail.
 */
import { diaBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { soDigitos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { type AjustesDoCaixa, emailsDoTexto } from '../ajustesDoCaixa'

const frase = (erro: unknown) => motivoDaRecusa(erro) ?? 'Não consegui gravar o aviso.'

const CARENCIA_PADRAO = 3

export function AvisoPorEmail({ ajustes, reserva }: { ajustes: AjustesDoCaixa | null; reserva: number }) {
  const { gravar, gravando } = useGravacao({ frase })
  const gravado = ajustes?.alertaCaixa
  // The fallback is for a missing value only, so a saved 0 stays 0. Zero lets the routine send on
  // each day under the reserve, and an emptied field also becomes 0.
  const { form, aoAbrir, mudar, descartar } = useRascunhoAoVivo({
    texto: gravado?.emails.join(', ') ?? '',
    carenciaDeDias: gravado?.carenciaDeDias ?? CARENCIA_PADRAO,
  })
  // The reserve comes as an argument because it isn't a field of this form.
  const comoSeGrava = ({ texto, carenciaDeDias }: typeof form, saldoMinimoCentavos?: number) => {
    const emails = emailsDoTexto(texto)
    return { alertaCaixa: { ativo: emails.length > 0, emails, saldoMinimoCentavos, carenciaDeDias } }
  }

  async function salvar() {
    // Saves the reserve currently on screen along with the e-mails. The routine compares the cash
    // with this stored copy.
    const novo = comoSeGrava(form, reserva)
    const { emails } = novo.alertaCaixa
    // Built from the values the form opened with, not from the latest saved ones, so the before
    // matches what the person was looking at.
    const antes = comoSeGrava(aoAbrir, gravado?.saldoMinimoCentavos)
    await gravarEdicao('financeiro_config', 'caixa', antes, novo, { criar: true })
    // Runs only after the write succeeds; a failed write throws earlier and leaves the typed text
    // in place.
    descartar()
    return emails.length ? `Aviso ligado para ${emails.length} e-mail(s).` : 'Aviso desligado.'
  }

  return (
    <Cartao>
      <CartaoTitulo>Aviso por e-mail</CartaoTitulo>
      <p className="mb-3 text-sm text-slate-600">
        Às 7h, se o caixa do grupo for ficar abaixo da reserva ({formatarCentavos(reserva)}) nos próximos 30 dias. Sem
        e-mail, o aviso fica desligado.
        {ajustes?.ultimoAvisoEm && ` O último saiu em ${diaBr(ajustes.ultimoAvisoEm)}.`}
      </p>
      <div className="flex flex-wrap items-end gap-3">
        <CampoForm label="E-mails, separados por vírgula" className="min-w-56 flex-1">
          <CampoTexto value={form.texto} aoMudar={texto => mudar({ texto })} />
        </CampoForm>
        <CampoForm label="Dias entre dois avisos" className="w-40">
          <CampoTexto
            inputMode="numeric"
            maxLength={3}
            value={form.carenciaDeDias}
            aoMudar={carenciaDeDias => mudar({ carenciaDeDias: Number(soDigitos(carenciaDeDias)) })}
          />
        </CampoForm>
        <Botao variante="secundario" disabled={gravando} onClick={() => gravar(salvar)}>
          Salvar o aviso
        </Botao>
      </div>
    </Cartao>
  )
}
