/*
 * Draws the two blocks about months that are already closed or paid: the complementary payroll and
 * what to do when a leave changes such a month. Both read the draft in form and send changes
 * through mudar, so nothing takes effect until the page is saved. The texts of the options and the
 * rules for choosing them come from mesJaPago, and the blocks keep no state of their own.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { useAuth } from '@/sessao/contexto'
import {
  escolherComoDeclarar,
  OPCOES_DA_COMPLEMENTAR,
  opcaoDaComplementarLigada,
  REGRAS_DO_AFASTAMENTO,
} from '../mesJaPago'
import { BlocoDosParametros, type DobraDoBloco } from './BlocoDosParametros'
import { EscolhaDoParametro } from './campos'
import type { PropsDaAba } from './useRascunhoDosParametros'

/**
 * The switch is tested first, so temForma matters just while it is off: it decides whether the
 * text asks for the tick alone or for the choice of a form before it.
 */
function estadoDaComplementar(ligada: boolean, temForma: boolean): string {
  if (ligada)
    return 'Ligada (depois de Salvar): na Prévia, num mês fechado, o painel "Corrigir sem reabrir" oferece "Pagar numa folha complementar". Nada vai sozinho ao governo.'
  return temForma
    ? 'Desligada. Marque "Ligar" e Salve.'
    : 'Desligada. Para ligar: escolha acima a forma que o contador indicou, marque "Ligar" e Salve.'
}

/**
 * The order is form first, switch second: the checkbox stays disabled while no form is chosen. The
 * blank option of the list becomes null before it reaches escolherComoDeclarar, which also gets
 * the user's uid, or null without a user, and the current time, so the choice carries who made it
 * and when.
 */
export function BlocoDaComplementar({ form, mudar, ...dobra }: PropsDaAba & DobraDoBloco) {
  const { user } = useAuth()
  const ajuste = form.folhaComplementar
  const forma = ajuste?.opcaoEsocial
  // Asks opcaoDaComplementarLigada about the whole setting instead of reading its ligada flag, so
  // the summary, the checkbox and the note below all follow one answer.
  const ligada = !!opcaoDaComplementarLigada(ajuste)
  return (
    <BlocoDosParametros
      {...dobra}
      titulo="Folha complementar"
      resumo={ligada ? 'Ligada' : 'Desligada'}
      ajuda={
        <>
          Paga a diferença de um mês JÁ FECHADO à parte, antes da folha seguinte, com data, contracheque e IRRF próprios
          (o mês fechado não muda). Sem ela, a diferença vai para a folha seguinte, como sempre.{' '}
          <strong>Nasce desligada:</strong> antes de ligar, o contador escolhe como declarar ao eSocial.
        </>
      }
    >
      <EscolhaDoParametro
        rotulo="Como declarar ao eSocial (o contador escolhe)"
        className="max-w-xl"
        opcoes={{ '': 'Ainda não escolhida', ...OPCOES_DA_COMPLEMENTAR }}
        dica={forma && OPCOES_DA_COMPLEMENTAR[forma].explicacao}
        valor={forma ?? ''}
        aoMudar={nova =>
          mudar({
            folhaComplementar: escolherComoDeclarar(ajuste, nova || null, { por: user?.uid ?? null, em: agoraEmISO() }),
          })
        }
      />
      <LinhaDeMarcar checked={ligada} disabled={!forma} aoMudar={ligada => mudar({ folhaComplementar: { ligada } })}>
        Ligar a folha complementar
      </LinhaDeMarcar>
      <NotaDoFormulario>{estadoDaComplementar(ligada, !!forma)}</NotaDoFormulario>
    </BlocoDosParametros>
  )
}

export function BlocoDoAfastamento({ form, mudar, ...dobra }: PropsDaAba & DobraDoBloco) {
  // Until the company chooses, the block shows 'perguntar' and its texts. This is a reading
  // default: it enters the draft only if the user picks an option.
  const regra = form.refazerPorAfastamento ?? 'perguntar'
  return (
    <BlocoDosParametros
      {...dobra}
      titulo="Mês já pago que muda por afastamento"
      resumo={REGRAS_DO_AFASTAMENTO[regra].rotulo}
      ajuda={
        <>
          Quando um atestado ou um afastamento do INSS é registrado <strong>depois</strong> que o mês foi pago (ou a
          pessoa volta antes), os dias que a empresa não deve mudam. O que foi pago nunca é apagado: o acerto entra na
          folha seguinte, em linha própria ("Dias de afastamento pagos a mais" ou "devolvidos"), ou a pessoa é refeita
          ao fechar o mês de novo.
        </>
      }
    >
      <div className="grid items-end gap-x-4 gap-y-1 sm:grid-cols-[16rem_1fr]">
        <EscolhaDoParametro
          rotulo="O que fazer"
          opcoes={REGRAS_DO_AFASTAMENTO}
          valor={regra}
          aoMudar={refazerPorAfastamento => mudar({ refazerPorAfastamento })}
        />
        <p className="text-xs text-slate-600 sm:pb-2">{REGRAS_DO_AFASTAMENTO[regra].explicacao}</p>
      </div>
      <NotaDoFormulario>
        Quem aplica o acerto é quem tem a permissão "Recalcular por afastamento o mês já pago", em Usuários & Permissões
        (por grupo ou por pessoa). No padrão, só o Admin. Quem não tem vê a diferença e o motivo, mas não aplica.
      </NotaDoFormulario>
    </BlocoDosParametros>
  )
}
