/*
 * Shows and saves the event settings that act at the door: blocking an expired CNV, offering a
 * notice to people who were not scheduled, the delay before a missing check-out is chased, and the
 * light face base for the tablets. There is no draft and no save button: each control writes its
 * own fields to the 'eventos' item of 'config', with who changed it and when, and what is on
 * screen is read back from cfg. The face base takes a longer path, because the server must confirm
 * the copy of the faces before the setting is written.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { setItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { EventosConfig } from '../tipos'
import { MODOS_DOS_ROSTOS_LEVES } from './rostosLeves'
import { type PropsDosAjustes, useGravarConfig } from './useGravarConfig'

/**
 * The import inside typeof is a type only and is erased at compile time, so it gives the call its
 * argument and result types without loading the server module here.
 */
const montarRostosLeves = noServidor<typeof import('./servidor/montarRostosLeves.funcao')>('montarRostosLeves')

/**
 * Minutes after the end of the event, used to build the options of the check-out select. Zero is a
 * real choice and reads 'Assim que o evento termina'. It is also the value used when nothing was
 * saved, so it has to stay in the list, and a saved number absent from the list would have no
 * matching option.
 */
const MINUTOS = [0, 15, 30, 45, 60, 90, 120]

/**
 * Chooses where the tablets use the light face base: nowhere, in marked venues, or in another mode
 * offered by MODOS_DOS_ROSTOS_LEVES. The mode cards, the venue boxes and the check button all go
 * through aplicar, so none of them can turn the base on without the server check. It receives
 * podeMudar and quem from AjustesDaPorta but makes its own useGravacao call, since its failure
 * sentence has to say that nothing changed on the tablets.
 */
function BaseDeRostos({ cfg, podeMudar, quem }: PropsDosAjustes & { podeMudar: boolean; quem: string }) {
  const { data: locais } = useCollection('eventos_locais')
  const notify = useToast()
  // The third argument of mensagemDeErro is specific to this setting. It can say that nothing
  // changed because the write to config is the last step of aplicar: a failure in the server call
  // comes before it.
  const { gravar, gravando } = useGravacao({
    frase: (erro, fazia) => mensagemDeErro(erro, fazia, 'Não consegui mudar a base de rostos. Nada mudou nos tablets.'),
  })
  // A config that never had this field counts as off, so the light base is something a person has
  // to turn on.
  const modo = cfg.rostosLeves ?? 'desligado'
  // The venue list is kept apart from the mode. Changing the mode passes the same casas along, so
  // going from 'casas' to 'desligado' and back finds the same venues marked.
  const casas = cfg.rostosLevesCasas ?? []

  // Saves a mode and a venue list together, after the server has confirmed the copy when the mode
  // is not 'desligado'. Both values come in as arguments, so a caller that changes one must pass
  // the other as it stands. With 'a' and 'b' marked, clearing 'a' calls aplicar('casas', ['b']);
  // marking 'c' instead calls it with ['a', 'b', 'c'].
  const aplicar = (novo: NonNullable<EventosConfig['rostosLeves']>, ondeUsar: readonly string[]) =>
    gravar(async () => {
      // This sentence stands only when turning off, a path that skips the server. Turning the base
      // off therefore does not depend on the copy being complete.
      let feito = 'A base leve foi desligada.'
      if (novo !== 'desligado') {
        // The check runs again on each change while the base is on, including the marking of a
        // single venue, and it must come before setItem: otherwise the config could send tablets
        // to a copy that does not yet match the base.
        const { completo, total } = await montarRostosLeves({})
        if (!completo) {
          // An incomplete copy is an ordinary result here and not an exception, so the error
          // sentence of useGravacao does not cover it and the notice is given by hand.
          notify(
            'A cópia dos rostos ainda não ficou igual à base. Espere um minuto e tente de novo — nada mudou nos tablets.',
            'error',
          )
          // Leaves before setItem, so mode, venues and author stay as they were. Null takes the
          // place of the success sentence, because the person has already been told what happened.
          return null
        }
        // The count comes from the server's answer: a total of 120 gives 'Base leve conferida: 120
        // rosto(s).'
        feito = `Base leve conferida: ${total} rosto(s).`
      }
      // Mode and venues are written in one call, so the two are sent as a matching pair. The
      // author and time go with them even when 'Conferir a cópia agora' repeats the current
      // choice, so a check also updates the 'Última mudança' line.
      await setItem('config', 'eventos', {
        rostosLeves: novo,
        rostosLevesCasas: ondeUsar,
        rostosLevesPor: quem,
        rostosLevesEm: agoraEmISO(),
      })
      // The returned text is the success sentence, reached only after the write has finished.
      return feito
    })

  // The fieldset locks while a save is running because each venue box builds the whole new list
  // from the casas on screen: two overlapping marks would start from the same list and the later
  // write would drop the earlier mark. Venues are sorted with toSorted, which makes a copy and
  // leaves the collection's own array untouched. With mode 'casas' and no venue marked, the note
  // explains that no tablet uses the light base yet.
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <div>
        <h3 className="text-sm font-semibold text-slate-900">Base de rostos leve nos tablets da porta</h3>
        <p className="mt-0.5 max-w-3xl text-sm text-slate-600">
          Para eventos grandes: o tablet baixa só os números que a comparação usa, em vez da base completa. Cada tablet
          pega a mudança sozinho. Teste numa casa antes de ligar em todas.
        </p>
      </div>
      <fieldset disabled={!podeMudar || gravando} className="flex min-w-0 flex-col gap-3">
        <CartoesDeOpcao
          rotulo="Onde usar a base leve"
          valor={modo}
          opcoes={MODOS_DOS_ROSTOS_LEVES}
          aoMudar={novo => void aplicar(novo, casas)}
        />
        {modo === 'casas' && (
          <div className="max-h-64 overflow-y-auto rounded-lg border border-slate-200 px-3">
            {!casas.length && (
              <NotaDoFormulario>Nenhuma casa marcada: nenhum tablet usa a base leve ainda.</NotaDoFormulario>
            )}
            {locais
              .toSorted((a, b) => compararTexto(a.nome, b.nome))
              .map(({ id, nome }) => (
                <LinhaDeMarcar
                  key={id}
                  checked={casas.includes(id)}
                  aoMudar={usa => void aplicar('casas', usa ? [...casas, id] : casas.filter(c => c !== id))}
                >
                  {nome}
                </LinhaDeMarcar>
              ))}
          </div>
        )}
        {modo !== 'desligado' && (
          <Botao variante="secundario" className="self-start" onClick={() => void aplicar(modo, casas)}>
            {gravando ? 'Conferindo…' : 'Conferir a cópia agora'}
          </Botao>
        )}
      </fieldset>
      {cfg.rostosLevesPor && (
        <p className="text-sm text-slate-500">
          Última mudança: {cfg.rostosLevesPor}
          {cfg.rostosLevesEm && `, ${dataHoraBr(cfg.rostosLevesEm)}`}
        </p>
      )}
    </SecaoDaPagina>
  )
}

/** Cada escolha daqui se grava na hora, com quem a fez. */
export function AjustesDaPorta({ cfg }: PropsDosAjustes) {
  // One gravando serves the three settings of the first section, so saving any of them locks the
  // others until it ends.
  const { podeMudar, quem, gravar, gravando } = useGravarConfig()
  // Common path of the three simple settings: write the given fields, then return the sentence to
  // show. Each caller includes its own author and time fields in campos, since their names differ
  // from one setting to another and nothing here adds them.
  const mudar = (campos: EventosConfig, feito: string, oQueSeFazia: string) =>
    gravar(async () => {
      // Awaited so that the success sentence is returned only once the write has gone through; a
      // rejected write passes to gravar instead.
      await setItem('config', 'eventos', campos)
      return feito
    }, oQueSeFazia)
  // Only an explicit false lifts the block. A missing field keeps expired CNVs barred, the
  // opposite of avisarQuemSeOfereceu further down, which is on only when it is exactly true.
  const barraCnv = cfg.bloquearCnvVencida !== false
  // With ?? only null or undefined falls back to zero, so a saved number is kept as it is.
  const minutos = cfg.minutosCobrancaCheckout ?? 0

  // Changes the CNV block, asking first only in the direction that loosens it. Marking the box
  // saves at once; clearing it opens the confirmation, since the change is valid immediately on
  // the check-in devices.
  async function mudarTravaDaCnv(barrar: boolean) {
    // When barrar is true the || stops there and pedirConfirmacao is never called. When it is
    // false the answer in the window decides.
    const sim =
      barrar ||
      (await pedirConfirmacao({
        titulo: 'Permitir check-in de vigilante com CNV vencida?',
        tom: 'atencao',
        mensagem: 'A CNV em dia é exigência legal e a fiscalização é da Polícia Federal.',
        detalhes: [{ rotulo: 'Vale', valor: 'Na hora, em todos os aparelhos de check-in' }],
        aviso: 'Cada entrada com CNV vencida fica marcada no relatório do evento.',
        confirmar: 'Permitir com CNV vencida',
        cancelar: 'Manter a trava',
      }))
    // Giving up writes nothing, and the box stays marked because its state comes from cfg and not
    // from the click.
    if (!sim) return
    // The value, the author and the time go in the same write, so the record of who allowed an
    // expired CNV goes with the permission itself. The sentence follows barrar, since each
    // direction has a different effect at the door.
    await mudar(
      { bloquearCnvVencida: barrar, cnvAlteradaPor: quem, cnvAlteradaEm: agoraEmISO() },
      barrar
        ? 'Pronto: CNV vencida volta a BARRAR o check-in — já vale na porta.'
        : 'Pronto: CNV vencida PERMITE o check-in — já vale na porta, e fica marcado no relatório.',
      'salvar a chave',
    )
  }

  // The disabled fieldset covers only the first section; BaseDeRostos comes after it and applies
  // its own lock, with podeMudar handed down. The controls here are all driven by cfg, so a change
  // shows as made when the new config arrives, and a failed write leaves the former value in view.
  return (
    <div className="flex flex-col gap-4">
      <SecaoDaPagina className="flex flex-col gap-3">
        <fieldset disabled={!podeMudar || gravando} className="flex min-w-0 flex-col gap-1">
          <LinhaDeMarcar
            checked={barraCnv}
            aoMudar={barrar => void mudarTravaDaCnv(barrar)}
            detalhe="Um vigilante com a carteira vencida não faz check-in, e a tentativa fica registrada."
          >
            Barrar vigilante com CNV vencida na porta
          </LinhaDeMarcar>
          <LinhaDeMarcar
            checked={cfg.avisarQuemSeOfereceu === true}
            aoMudar={avisar =>
              void mudar(
                {
                  avisarQuemSeOfereceu: avisar,
                  avisoOfereceuAlteradoPor: quem,
                  avisoOfereceuAlteradoEm: agoraEmISO(),
                },
                avisar
                  ? 'Pronto: o painel da equipe passa a oferecer o aviso para quem se ofereceu e não foi escalado.'
                  : 'Pronto: o aviso a quem se ofereceu foi desligado.',
                'salvar a chave',
              )
            }
            detalhe="O painel da equipe oferece a mensagem, e você a manda pelo WhatsApp."
          >
            Avisar quem se ofereceu e não foi escalado
          </LinhaDeMarcar>
          <CampoForm
            label="Cobrar o check-out que falta"
            hint="Contado do fim do evento."
            className="max-w-xs"
            data-sem-aviso
          >
            <Selecao
              value={String(minutos)}
              opcoes={MINUTOS.map(n => ({
                id: String(n),
                nome: n ? `${n} minutos depois` : 'Assim que o evento termina',
              }))}
              aoEscolher={escolhido => {
                // The select works with text ids, so the choice goes back to a number before it is
                // saved and tested. The conversion matters for zero: the text '0' would count as
                // true and give the sentence 'começa 0 minutos depois'.
                const n = Number(escolhido)
                // Choosing '45' saves 45 and says that the chasing starts 45 minutes after the
                // end; choosing '0' saves 0 and takes the other sentence.
                void mudar(
                  { minutosCobrancaCheckout: n, cobrancaAlteradaPor: quem, cobrancaAlteradaEm: agoraEmISO() },
                  n
                    ? `Pronto: a cobrança começa ${n} minutos depois do fim do evento.`
                    : 'Pronto: a cobrança começa assim que o evento termina.',
                  'salvar',
                )
              }}
            />
          </CampoForm>
        </fieldset>
      </SecaoDaPagina>
      <BaseDeRostos cfg={cfg} podeMudar={podeMudar} quem={quem} />
    </div>
  )
}
