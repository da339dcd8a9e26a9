/*
 * Edits the daily reconciliation reminder: whether it is on, its hour and weekdays, its channels,
 * its recipients and when it escalates to the administrators. Changes live in a draft built over
 * the saved settings until the user saves or discards them. Saving checks the draft, normalises
 * both the opening and the current values, and writes the difference in the shared alerts
 * document. The draft is dropped only after the write succeeds.
 */
import { DIAS_DA_SEMANA } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { soDigitos } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { motivoDoErro } from '@/sessao/erros/frases'
import {
  type AlertaDeConciliacao,
  errosDoAlerta,
  MAIOR_ESPERA_DO_DONO,
  normalizarAlertaDeConciliacao,
} from './alertaDeConciliacao'
import { DOCUMENTO_DOS_ALERTAS } from './outrosAlertas'
import { Marcas, QuemRecebe } from './QuemRecebe'

/**
 * Words the failure shown when a save is rejected; `useGravacao` receives it.
 */
const frase = (erro: unknown) => `Não consegui salvar: ${motivoDoErro(erro)}.`

/**
 * The position of a weekday in the list is its id, and those ids are what `alerta.dias` holds.
 * Reordering the names would change the meaning of settings already saved.
 */
const DIAS = DIAS_DA_SEMANA.map((nome, id) => ({ id, nome }))

/**
 * `edita` locks the fields and the save bar, but the values remain visible. The fields are locked
 * during a write too, so the draft can't change between being sent and being discarded.
 */
export function FormularioDoLembrete({ salvo, edita }: { salvo: AlertaDeConciliacao; edita: boolean }) {
  const { gravar, gravando } = useGravacao({ frase })
  // `aoAbrir` is the value the draft started from. Saving needs it beside the current one to tell
  // what this user changed.
  const { form: alerta, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(salvo)
  const { canais } = alerta

  // The same errors feed the messages next to the fields and the check made by `cobrarErros`
  // before saving.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoAlerta(alerta))

  // Runs inside `gravar`, which receives the returned sentence. If the write throws, the lines
  // after it don't run and what the user typed is kept.
  async function salvar() {
    // One function shapes the opening value, the current value and, passed as `ler`, the reading
    // side. With a single shape, a default filled in by normalising appears on both sides and
    // isn't mistaken for an edit.
    const comoSeGrava = ({ conciliacao }: { conciliacao?: unknown }) => ({
      conciliacao: normalizarAlertaDeConciliacao(conciliacao),
    })
    // The mapped array has exactly two items, in this order, which is why the `!` on both is
    // sound.
    const [antes, agora] = [aoAbrir, alerta].map(conciliacao => comoSeGrava({ conciliacao }))
    // `criar` covers the first save, when the alerts document may not exist yet.
    await gravarEdicao('config', DOCUMENTO_DOS_ALERTAS, antes!, agora!, { criar: true, ler: comoSeGrava })
    // Comes after the awaited write on purpose: earlier, a failed save would lose the draft.
    descartar()
    return 'Alertas do financeiro salvos.'
  }

  // The escalation field keeps digits only and caps the number at `MAIOR_ESPERA_DO_DONO`; cleared,
  // it becomes 0, which means never. Each channel box spreads `canais` first, since `mudar` gets
  // the whole object and the other two channels would otherwise be missing from it. On saving, a
  // truthy result from `cobrarErros` stops the chain, so `gravar` is not called while the form has
  // errors.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="Cobra o extrato do dia anterior enquanto alguma conta estiver sem ele. A faixa no alto das telas aparece mesmo com o lembrete desligado.">
        Lembrete diário da conciliação
      </CabecalhoDoCartao>
      <fieldset disabled={!edita || gravando} className="mb-4 flex min-w-0 flex-col gap-3">
        <LinhaDeMarcar checked={alerta.ativo} aoMudar={ativo => mudar({ ativo })}>
          Lembrete ligado
        </LinhaDeMarcar>
        <div className="flex flex-wrap gap-4">
          <CampoForm label="A partir das" error={erros.horario} className="w-32">
            <CampoHora value={alerta.horario} aoMudar={horario => mudar({ horario })} />
          </CampoForm>
          <CampoForm
            label="Escalar para o dono após"
            hint={`Dias úteis de atraso, até ${MAIOR_ESPERA_DO_DONO}: o e-mail passa a ir também aos administradores. 0 é nunca.`}
            className="max-w-72"
          >
            <CampoTexto
              inputMode="numeric"
              value={alerta.escalarParaDonoApos}
              aoMudar={escalarParaDonoApos =>
                mudar({ escalarParaDonoApos: Math.min(MAIOR_ESPERA_DO_DONO, Number(soDigitos(escalarParaDonoApos))) })
              }
            />
          </CampoForm>
        </div>
        <Marcas
          legenda="Dias da semana"
          opcoes={DIAS}
          marcados={alerta.dias}
          erro={erros.dias}
          aoMudar={dias => mudar({ dias })}
        />
        <fieldset className="flex min-w-0 flex-wrap gap-x-5">
          <legend className="text-sm font-medium text-slate-700">Por onde</legend>
          <LinhaDeMarcar checked={canais.tela} aoMudar={tela => mudar({ canais: { ...canais, tela } })}>
            Na tela
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={canais.email} aoMudar={email => mudar({ canais: { ...canais, email } })}>
            Por e-mail
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={canais.push} aoMudar={push => mudar({ canais: { ...canais, push } })}>
            Notificação no celular (ainda não disponível)
          </LinhaDeMarcar>
        </fieldset>
        <QuemRecebe alerta={alerta} erro={erros.quemRecebe} aoMudar={destinatarios => mudar({ destinatarios })} />
      </fieldset>
      <BarraDeSalvar
        rotulo="Salvar"
        salvando={gravando}
        mudou={alterado}
        podeGravar={edita}
        aoSalvar={() => cobrarErros() || gravar(salvar)}
        aoDescartar={descartar}
      />
    </SecaoDaPagina>
  )
}
