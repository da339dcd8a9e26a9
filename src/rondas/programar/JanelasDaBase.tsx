/*
 * Edits the time windows in which a base point must be occupied: the list of existing ones, the
 * one open for editing and the blank one for adding. All three live in the round's form, not in
 * local state, so unfinished windows are part of the same draft as the rest of the round. The same
 * set of fields serves adding and editing, and only the buttons differ. A draft enters the list
 * after its errors are checked, and a new one with the same hours as an existing window first
 * raises a question about joining them.
 */
import { Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { JanelaBase, PontoDeRonda } from '../tipos'
import {
  comAJanela,
  comAsDuasJuntas,
  errosDaJanela,
  type FormularioDaRonda,
  JANELA_EM_BRANCO,
  janelaDoRascunho,
  janelaNoMesmoHorario,
  type RascunhoDaJanela,
  rascunhoDaJanela,
} from './formularioDaRonda'

const MODOS = {
  fixo: { rotulo: 'Fixo', titulo: 'Cobra um ponto só' },
  compartilhado: { rotulo: 'Compartilhado', titulo: 'Vale estar em qualquer um dos pontos marcados' },
}

interface PropsDosCampos {
  rascunho: RascunhoDaJanela
  pontos: readonly PontoDeRonda[]
  /**
   * A function rather than plain buttons, because the error check lives inside the fields
   * component while the action to take belongs to whoever uses it.
   */
  mudar: (mudanca: Partial<RascunhoDaJanela>) => void
  /** Os botões que concluem; recebem o que confere os campos. */
  children: (cobrarErros: () => boolean) => ReactNode
}

/**
 * Each use has its own error state, so checking the new window doesn't light up errors in the one
 * being edited. The draft itself comes from outside and is only changed through mudar. Ticking a
 * point adds its id at the end and unticking filters it out: from a, b, ticking c gives a, b, c,
 * and then unticking a gives b, c.
 */
function CamposDaJanela({ rascunho, pontos, mudar, children }: PropsDosCampos) {
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaJanela(rascunho, pontos))
  const { pontoIds } = rascunho
  return (
    <div className="flex flex-col gap-3">
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Das" error={erros.horario}>
          <CampoHora value={rascunho.inicio} aoMudar={inicio => mudar({ inicio })} />
        </CampoForm>
        <CampoForm label="Às">
          <CampoHora value={rascunho.fim} aoMudar={fim => mudar({ fim })} />
        </CampoForm>
        <CampoForm label="Tolerância (min)" hint="Saídas curtas que não descontam.">
          <CampoTexto
            inputMode="numeric"
            placeholder="10"
            value={rascunho.toleranciaMin}
            aoMudar={toleranciaMin => mudar({ toleranciaMin })}
          />
        </CampoForm>
        <CampoForm label="Meta (%)" hint="Do tempo da janela no ponto.">
          <CampoTexto inputMode="numeric" value={rascunho.metaPct} aoMudar={metaPct => mudar({ metaPct })} />
        </CampoForm>
        <GrupoForm label="Pontos que valem" error={erros.pontos} className={CAMPO_INTEIRO}>
          <div className="flex flex-wrap gap-x-5">
            {pontos.map(({ id, nome }) => (
              <LinhaDeMarcar
                key={id}
                checked={pontoIds.includes(id)}
                aoMudar={marcado =>
                  mudar({ pontoIds: marcado ? [...pontoIds, id] : pontoIds.filter(outro => outro !== id) })
                }
              >
                {nome}
              </LinhaDeMarcar>
            ))}
          </div>
        </GrupoForm>
        <GrupoForm label="Modo" error={erros.modo} className={CAMPO_INTEIRO}>
          <Segmentos rotulo="Modo" valor={rascunho.modo} opcoes={MODOS} aoMudar={modo => mudar({ modo })} />
        </GrupoForm>
      </GradeDoFormulario>
      <div className="flex flex-wrap gap-2">{children(cobrarErros)}</div>
    </div>
  )
}

interface Props {
  form: FormularioDaRonda
  mudar: (mudanca: Partial<FormularioDaRonda>) => void
  erro: ReactNode
}

export function JanelasDaBase({ form, mudar, erro }: Props) {
  const { checkpoints: pontos, janelasBase, janelaNova, janelaAberta } = form
  // Walks the round's points rather than the ids, so names follow the order of the points, a
  // repeated id gives one name and an id whose point was removed gives none. With points A and B,
  // the ids B, A, B give A, B.
  const nomes = (ids: readonly string[]) => pontos.filter(({ id }) => ids.includes(id)).map(({ nome }) => nome)

  // Callers must check the errors first, since nothing is validated here.
  async function acrescentar() {
    const existente = janelaNoMesmoHorario(janelasBase, janelaNova)
    // The question is asked only when a window with the same hours was found; otherwise juntar
    // stays falsy and the draft is simply added.
    const juntar = existente && (await perguntarSeJunta(existente))
    // Both outcomes blank the new-window fields in the same change that updates the list. Keeping
    // the windows separate still adds the new one, under an id of its own, even though its hours
    // match the existing window's.
    mudar({
      janelaNova: JANELA_EM_BRANCO,
      janelasBase: juntar
        ? comAsDuasJuntas(janelasBase, existente, janelaNova)
        : comAJanela(janelasBase, janelaDoRascunho(janelaNova, crypto.randomUUID())),
    })
  }

  function perguntarSeJunta({ inicio, fim, pontoIds }: JanelaBase) {
    // Joins the points of both windows into one list of names, so the user sees what the shared
    // window would accept. A point present in both is named once.
    const deQualquerUm = nomes([...pontoIds, ...janelaNova.pontoIds]).join(' ou ')
    return pedirConfirmacao({
      titulo: 'Já existe uma janela neste horário',
      tom: 'info',
      mensagem: `Se a viatura pode ficar em qualquer um dos pontos (${deQualquerUm}), o certo é uma janela compartilhada com os dois marcados.`,
      detalhes: [
        { rotulo: 'Janela que já existe', valor: `${inicio} às ${fim}` },
        { rotulo: 'Janela nova', valor: `${janelaNova.inicio} às ${janelaNova.fim}` },
        { rotulo: 'Pontos', valor: deQualquerUm },
      ],
      confirmar: 'Juntar numa compartilhada',
      cancelar: 'Manter separadas',
    })
  }

  // One card per window, with its fields unfolded inside when it is the one being edited. A window
  // without ativa counts as on; only an explicit false dims it and unticks the switch.
  const cartaoDe = (janela: JanelaBase) => {
    const { id, inicio, fim, ativa, toleranciaMin, metaPct } = janela
    const horario = `${inicio}–${fim}`
    // A tolerance of 0 is shown as 0, and only a missing one reads as 10. A goal that is missing
    // or 0 is left out by the filter. Points A and B with no tolerance and a goal of 80 give "A ou
    // B · 10 min de tolerância · meta de 80%".
    const resumo = [
      nomes(janela.pontoIds).join(' ou ') || 'sem ponto',
      `${toleranciaMin ?? 10} min de tolerância`,
      metaPct && `meta de ${metaPct}%`,
    ]
    // The pencil is disabled on every card while one is open, because there is room for a single
    // draft and opening another would discard it. Applying keeps the window's id and its current
    // ativa, so a switch flipped during the edit isn't undone. The draft is closed in the same
    // change that updates the list, and cancelling only closes it.
    return (
      <CartaoDeLinha
        key={id}
        titulo={horario}
        resumo={resumo.filter(Boolean).join(' · ')}
        className={juntarClasses(ativa === false && 'apagado')}
        acoes={
          <>
            <LinhaDeMarcar
              aria-label={`Janela ${horario} ligada`}
              checked={ativa !== false}
              aoMudar={ligada => mudar({ janelasBase: comAJanela(janelasBase, { ...janela, ativa: ligada }) })}
            >
              Ligada
            </LinhaDeMarcar>
            <BotaoIcone
              title={`Editar a janela ${horario}`}
              disabled={!!janelaAberta}
              onClick={() => mudar({ janelaAberta: { id, ...rascunhoDaJanela(janela) } })}
            >
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
            <BotaoRemover
              aria-label={`Remover a janela ${horario}`}
              onClick={() =>
                mudar({
                  janelasBase: janelasBase.filter(outra => outra.id !== id),
                  // Aberta para editar, prenderia o "Salvar" sem ter onde se fechar.
                  janelaAberta: janelaAberta?.id === id ? null : janelaAberta,
                })
              }
            />
          </>
        }
      >
        {janelaAberta?.id === id && (
          <CamposDaJanela
            rascunho={janelaAberta}
            pontos={pontos}
            mudar={mudanca => mudar({ janelaAberta: { ...janelaAberta, ...mudanca } })}
          >
            {cobrarErros => (
              <>
                <Botao
                  variante="secundario"
                  onClick={() =>
                    cobrarErros() ||
                    mudar({
                      janelaAberta: null,
                      janelasBase: comAJanela(janelasBase, janelaDoRascunho(janelaAberta, id, ativa)),
                    })
                  }
                >
                  Aplicar
                </Botao>
                <Botao variante="fantasma" onClick={() => mudar({ janelaAberta: null })}>
                  Cancelar
                </Botao>
              </>
            )}
          </CamposDaJanela>
        )}
      </CartaoDeLinha>
    )
  }

  // The block for adding appears once the round has a point, since a window has to refer to one.
  // Cards already in the list stay visible without points, and their summary then says "sem
  // ponto".
  return (
    <GrupoForm label="Janelas de horário" required error={erro}>
      <div className="flex flex-col gap-3">
        {janelasBase.map(cartaoDe)}
        {pontos.length > 0 && (
          <div className="rounded-lg border border-dashed border-slate-300 p-3">
            <CamposDaJanela
              rascunho={janelaNova}
              pontos={pontos}
              mudar={mudanca => mudar({ janelaNova: { ...janelaNova, ...mudanca } })}
            >
              {cobrarErros => (
                <Botao variante="secundario" onClick={() => cobrarErros() || void acrescentar()}>
                  Adicionar janela
                </Botao>
              )}
            </CamposDaJanela>
          </div>
        )}
      </div>
    </GrupoForm>
  )
}
