/*
 * Draws the two parts of the inspection form that record the state of the car: the panel (km,
 * photo, fuel) and the inside (cleanliness, expected items, questions). Neither component holds
 * the answers: they read `form` and send every change back through `mudar`, as a function from the
 * current form to the next one. The only local state marks a panel photo being processed. Error
 * messages arrive ready in `erros`, keyed by field, and are shown beside the group they belong to.
 */
import { useState } from 'react'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { impressaoDigitalDaFoto } from '@/data/fotos/lerFoto'
import { soDigitos } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { fraseDaFalha } from '../falhas'
import { NIVEIS_DO_TANQUE } from '../regras/nivelDoTanque'
import { ITENS_DO_VEICULO, type ItemDoVeiculo } from '../regras/partesDoVeiculo'
import { comMilhares } from '../regras/valores'
import type { CampoDaVistoria } from '../regras/vistoria'
import type { FormularioDeVistoria, Veiculo } from '../tipos'
import type { FotosDaVistoria } from './useVistoriaAMeio'

interface Props {
  form: FormularioDeVistoria
  erros: ErrosPorCampo<CampoDaVistoria>
  /**
   * Takes a function instead of a finished form, so a change that arrives late, such as a photo
   * after its awaits, builds on the form as it is then and doesn't undo what was typed meanwhile.
   */
  mudar: (mudanca: (form: FormularioDeVistoria) => FormularioDeVistoria) => void
}

interface PropsDoPainel extends Props {
  veiculo: Pick<Veiculo, 'kmAtual' | 'liberacaoKm'>
  fotos: FotosDaVistoria
}

/**
 * Longest reading accepted, in digits, so the highest km that can be typed is 9999999.
 */
const ALGARISMOS_DO_HODOMETRO = 7

function dicaDoKm({ kmAtual, liberacaoKm }: PropsDoPainel['veiculo']): string {
  // A km of 0 counts as no reading yet, so no last value is shown. A release, when there is one,
  // is added after it with who granted it and why.
  const ultimo = kmAtual > 0 ? `Último registrado: ${comMilhares(kmAtual)} km.` : ''
  return liberacaoKm ? `${ultimo} Outro km está liberado por ${liberacaoKm.porNome}: ${liberacaoKm.motivo}` : ultimo
}

/** O que o painel mostra: km, combustível e a foto dele. */
export function PainelDoCarro({ form, erros, mudar, veiculo, fotos }: PropsDoPainel) {
  const notify = useToast()
  // True while a photo is being stored and hashed. It disables both photo buttons, so two photos
  // can't race to fill the same fields.
  const [lendo, setLendo] = useState(false)

  // The order matters: the new photo is stored and hashed first, and only then is the old one let
  // go and the form changed. If storing or hashing fails, the form still points to the earlier
  // photo, which has not been dropped.
  async function fotoDoPainel(arquivo: File, origem: 'camera' | 'arquivo') {
    setLendo(true)
    try {
      const { caminho, dataUrl } = await fotos.tirar('painel', arquivo)
      const hash = await impressaoDigitalDaFoto(dataUrl)
      if (form.fotoPainel) fotos.largar(form.fotoPainel)
      // Path, origin and hash are written in one change, so they can't end up describing different
      // pictures.
      mudar(atual => ({ ...atual, fotoPainel: caminho, fotoPainelOrigem: origem, fotoPainelHash: hash }))
    } catch (erro) {
      notify(fraseDaFalha('Não consegui usar a foto')(erro), 'error')
    } finally {
      // Runs after a failure too; otherwise both buttons would stay disabled and the person
      // couldn't try again.
      setLendo(false)
    }
  }

  function escreverKm(texto: string) {
    // The field shows the km formatted by comMilhares, so the typed text can carry more than
    // digits and is stripped before use. Digits past the seventh are cut: 12345678 becomes
    // 1234567.
    const algarismos = soDigitos(texto).slice(0, ALGARISMOS_DO_HODOMETRO)
    // An emptied field becomes null, not 0, because Number('') is 0 and would pass for a reading.
    mudar(atual => ({ ...atual, km: algarismos ? Number(algarismos) : null }))
  }

  return (
    <>
      <CampoForm label="Quilometragem do painel" required error={erros.km} hint={dicaDoKm(veiculo)}>
        <CampoTexto
          inputMode="numeric"
          autoComplete="off"
          value={form.km === null ? '' : comMilhares(form.km)}
          aoMudar={escreverKm}
          className="max-w-48 text-lg font-semibold tabular-nums"
        />
      </CampoForm>
      <GrupoForm label="Foto do painel" required error={erros.fotoPainel} hint="Com a quilometragem à vista.">
        <div className="flex flex-wrap items-center gap-2">
          {form.fotoPainel && (
            <FotoGuardada
              caminho={form.fotoPainel}
              alt="Foto do painel"
              className="h-20 w-28 border border-slate-200"
            />
          )}
          <BotaoDeFoto disabled={lendo} aoEscolher={arquivo => void fotoDoPainel(arquivo, 'camera')}>
            {form.fotoPainel ? 'Tirar de novo' : 'Fotografar o painel'}
          </BotaoDeFoto>
          <BotaoDeFoto origem="arquivo" disabled={lendo} aoEscolher={arquivo => void fotoDoPainel(arquivo, 'arquivo')}>
            Escolher do aparelho
          </BotaoDeFoto>
        </div>
      </GrupoForm>
      <GrupoForm label="Combustível" required error={erros.combustivel}>
        <Segmentos
          rotulo="Combustível"
          valor={String(form.combustivelPct ?? '')}
          opcoes={NIVEIS_DO_TANQUE.map(({ pct, rotulo }) => ({ id: String(pct), nome: rotulo }))}
          aoMudar={pct => mudar(atual => ({ ...atual, combustivelPct: Number(pct) }))}
        />
      </GrupoForm>
    </>
  )
}

/**
 * The keys are the values saved in the form; the texts are only what the person reads.
 */
const LIMPEZAS = { limpo: 'Limpo', sujo: 'Sujo' }

/**
 * Kept outside the components that use it: a component created during render would be a new type
 * each time, and React would remount its children.
 */
const Linha = ({ rotulo, children }: { rotulo: string; children: React.ReactNode }) => (
  <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
    <span className="text-sm text-slate-800">{rotulo}</span>
    {children}
  </div>
)

/** Limpeza, itens que têm de estar no carro e as perguntas do modelo. */
export function DentroDoCarro({ form, erros, mudar }: Props) {
  // Serves both cleanliness fields, with `campo` as the computed key of the one to change. A field
  // not yet answered goes to the control as '', which matches neither option, so nothing looks
  // chosen beforehand.
  const limpeza = (campo: 'limpezaInterna' | 'limpezaExterna', rotulo: string) => (
    <Linha rotulo={rotulo}>
      <Segmentos
        rotulo={rotulo}
        valor={form[campo] ?? ''}
        opcoes={LIMPEZAS}
        aoMudar={valor => mudar(atual => ({ ...atual, [campo]: valor }))}
      />
    </Linha>
  )
  // Merges one change into the answer to one question, leaving the other answers alone. A question
  // without an answer starts from 'ok' with an empty note, so { situacao: 'problema' } gives
  // 'problema' and ''. Going back to 'ok' later hides the note box but keeps the text already
  // written.
  const responder = (id: string, mudanca: Partial<FormularioDeVistoria['respostas'][string]>) =>
    mudar(atual => ({
      ...atual,
      respostas: {
        ...atual.respostas,
        [id]: { ...(atual.respostas[id] ?? { situacao: 'ok', observacao: '' }), ...mudanca },
      },
    }))
  // Items and questions appear only when the form expects some, so an empty list leaves no
  // required group on screen. Their handlers ignore an empty value, which keeps a recorded answer
  // from being replaced by a blank one.
  return (
    <>
      <GrupoForm label="Limpeza" required error={erros.limpeza}>
        <div className="flex flex-col gap-2">
          {limpeza('limpezaInterna', 'Por dentro')}
          {limpeza('limpezaExterna', 'Por fora')}
        </div>
      </GrupoForm>
      {form.itensPrevistos.length > 0 && (
        <GrupoForm label="O que tem de estar no carro" required error={erros.itens}>
          <div className="flex flex-col gap-2">
            {form.itensPrevistos.map(id => (
              <Linha key={id} rotulo={ITENS_DO_VEICULO[id as ItemDoVeiculo]}>
                <Segmentos
                  rotulo={ITENS_DO_VEICULO[id as ItemDoVeiculo]}
                  valor={form.itensDoVeiculo[id] ?? ''}
                  opcoes={{ ok: 'Está', falta: 'Falta' }}
                  aoMudar={valor =>
                    valor && mudar(atual => ({ ...atual, itensDoVeiculo: { ...atual.itensDoVeiculo, [id]: valor } }))
                  }
                />
              </Linha>
            ))}
          </div>
        </GrupoForm>
      )}
      {form.perguntas.length > 0 && (
        <GrupoForm label="Perguntas" required error={erros.perguntas}>
          <div className="flex flex-col gap-3">
            {form.perguntas.map(({ id, texto }) => (
              <div key={id} className="flex flex-col gap-1.5">
                <Linha rotulo={texto}>
                  <Segmentos
                    rotulo={texto}
                    valor={form.respostas[id]?.situacao ?? ''}
                    opcoes={{ ok: 'Em ordem', problema: 'Com problema' }}
                    aoMudar={situacao => situacao && responder(id, { situacao })}
                  />
                </Linha>
                {form.respostas[id]?.situacao === 'problema' && (
                  <CaixaDeTexto
                    rows={2}
                    maxLength={300}
                    aria-label={`Problema em ${texto}`}
                    placeholder="O que é o problema?"
                    value={form.respostas[id].observacao}
                    aoMudar={observacao => responder(id, { observacao })}
                  />
                )}
              </div>
            ))}
          </div>
        </GrupoForm>
      )}
    </>
  )
}
