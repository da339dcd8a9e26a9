/*
 * Window for creating or editing a limit. It keeps a draft that starts from the limit received,
 * validates it with the same validarLimite the server runs, and sends it through gravarLimite. For
 * an edit it also sends the fields as they were when opened, which lets the server merge the
 * changes with what others saved meanwhile. The monthly and yearly ceilings share one pair of
 * inputs, each with its own errors.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { type ErrosPorCampo, porCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { SeletorDeCategoria, SeletorDeCentro } from '../../plano/seletores'
import { MAXIMO_DA_OBSERVACAO, novoIdDeLimite } from '../registroDoLimite'
import { ALERTA_PADRAO_PCT, type DadosDosLimites, ESCOPOS, ehPercentual, type LimiteDeGasto, type Teto } from '../tipos'
import { gravarLimite } from '../useLimites'
import { validarLimite } from '../validarLimite'

/**
 * The values are the ones stored in modo, so they must match the options the server schema
 * accepts.
 */
const MODOS = [
  { valor: 'avisar', titulo: 'Só avisar', ajuda: 'O estouro aparece nesta tela, e os pagamentos seguem.' },
  {
    valor: 'aprovar',
    titulo: 'Pedir aprovação',
    ajuda: 'Passado o teto, as contas esperam aprovação; salário e imposto, nunca. Depois, só o Admin muda o limite.',
  },
] as const

/**
 * Serves the month and the year alike: de only completes the labels, and mudar receives just the
 * changed field, leaving the caller to put it in the right place of the draft.
 */
interface PropsDoTeto {
  de: string
  teto: Teto
  erros: ErrosPorCampo<'tipo' | 'teto'>
  mudar: (mudanca: Partial<Teto>) => void
}

/**
 * Changing the type leaves the other number in the draft, so someone who switches to a percentage
 * and back finds the earlier amount again.
 */
function CamposDoTeto({ de, teto, erros, mudar }: PropsDoTeto) {
  return (
    <>
      <CampoForm label={`Tipo do teto ${de}`} error={erros.tipo}>
        <Selecao
          value={teto.tipo}
          aoEscolher={tipo => mudar({ tipo })}
          opcoes={{ valor: 'Valor fixo', 'percentual-da-receita': '% da receita do cliente' }}
        />
      </CampoForm>
      <CampoForm label={`Teto ${de}`} required error={erros.teto}>
        {ehPercentual(teto) ? (
          <CampoPercentual value={teto.percentual ?? 0} aoMudar={percentual => mudar({ percentual })} />
        ) : (
          <CampoDinheiro valueCents={teto.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
        )}
      </CampoForm>
    </>
  )
}

/**
 * With no history the expression is false, which React does not draw, so a new limit shows no
 * empty section.
 */
const Historico = ({ historico = [] }: Partial<LimiteDeGasto>) =>
  historico.length > 0 && (
    <details className="text-sm">
      <summary className="cursor-pointer font-medium">Histórico ({historico.length})</summary>
      <ul className="mt-2 flex flex-col gap-1.5">
        {historico.map(({ em, por, resumo }) => (
          <li key={em + resumo}>
            {resumo}
            <span className="block text-xs text-slate-600">
              {por}, {dataHoraBr(em)}
            </span>
          </li>
        ))}
      </ul>
    </details>
  )

/**
 * Percentage and amount lead to the same key because only one of the two inputs is on screen at a
 * time, under the same label.
 */
const NO_TETO = { alvo: 'alvo', tipo: 'tipo', percentual: 'teto', valor: 'teto' } as const

/** Os do teto do ano vão à parte: os campos são outros. */
const errosDoLimite = (limite: LimiteDeGasto) =>
  porCampo(
    validarLimite(limite).map(({ campo, texto, doAno }) => {
      // An error in 'valor' becomes 'teto' for the month and 'tetoDoAno' for the year, so each
      // message appears beside its own input.
      const deQual = NO_TETO[campo]
      return { campo: doAno ? (`${deQual}DoAno` as const) : deQual, texto }
    }),
  )

const fraseDoErro = (erro: unknown) => `Não consegui salvar: ${motivoDoErro(erro)}`

/**
 * The limit can come empty, with only a target, or whole.
 */
interface Props {
  /** Sem `id`, é novo. */
  limite: Partial<LimiteDeGasto>
  dados: DadosDosLimites
  aoFechar: () => void
}

export function JanelaDoLimite({ limite, dados, aoFechar }: Props) {
  // The defaults come first and the received limit covers them. Opened from client c, the draft
  // gets a fresh id and type 'valor' but keeps 'cliente' and c; an existing limit keeps its own
  // id.
  const {
    form,
    salvo,
    mudar: setForm,
  } = useRascunho<LimiteDeGasto>(() => ({
    ...({ id: novoIdDeLimite(), escopo: 'posto', alvoId: '', tipo: 'valor' } as const),
    ...limite,
  }))
  // Each call starts from the draft of the current render, so changes that belong together must go
  // in one call, or the second would undo the first.
  const mudar = (mudanca: Partial<LimiteDeGasto>) => setForm({ ...form, ...mudanca })
  const { escopo, alvoId, anual, modo = 'avisar' } = form
  // The map is a copy because the next line may add to it, and dados must stay untouched. The
  // addition keeps a target that is no longer listed visible under its stored name, instead of
  // leaving the selection blank. Sectors do not use this map; they have their own selector.
  const alvos = new Map(escopo === 'cliente' ? dados.nomeDoCliente : dados.nomeDoPosto)
  if (alvoId && !alvos.has(alvoId)) alvos.set(alvoId, limite.alvoNome)

  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoLimite(form))

  async function salvar() {
    // With errors in the draft nothing is sent and the window remains open.
    if (cobrarErros()) return
    // A missing modo becomes 'avisar' here and in aoAbrir alike. Filled in on one side only, it
    // would look like a change the person never made.
    const campos = { ...form, modo }
    // The test is on the limit received, not on the draft, which has an id even when new. A new
    // limit has no earlier state to compare with.
    const aoAbrir = limite.id ? { ...salvo, modo: salvo.modo ?? 'avisar' } : undefined
    await gravarLimite({ id: form.id, campos, aoAbrir })
    return 'Limite gravado.'
  }

  // Changing the scope clears the target, since the id of a post means nothing among clients.
  // Ticking the year starts it with the month's type and no amount, and unticking stores null, so
  // the removal is sent as an explicit value. The alert shows the default percentage without
  // writing it to the draft until someone changes it. The history comes from the limit received,
  // not from the draft.
  return (
    <JanelaDeAcao
      title={limite.id ? 'Editar o limite' : 'Novo limite'}
      aoFechar={aoFechar}
      fraseDoErro={fraseDoErro}
      principal={{ rotulo: 'Salvar', oQueSeFazia: 'salvar o limite', fazer: salvar }}
    >
      <GradeDoFormulario minimo="12rem">
        <CampoForm label="O que vigiar">
          <Selecao value={escopo} aoEscolher={escopo => mudar({ escopo: escopo, alvoId: '' })} opcoes={ESCOPOS} />
        </CampoForm>
        <CampoForm label={ESCOPOS[escopo]} required error={erros.alvo}>
          {escopo === 'setor' ? (
            <SeletorDeCentro vazio="Escolha" value={alvoId} aoMudar={alvoId => mudar({ alvoId })} />
          ) : (
            <Selecao
              ordenar
              value={alvoId}
              aoEscolher={alvoId => mudar({ alvoId })}
              vazio="Escolha"
              opcoes={[...alvos].map(([id, nome]) => ({ id, nome: nome ?? '' }))}
            />
          )}
        </CampoForm>
        <CamposDoTeto de="do mês" teto={form} erros={erros} mudar={mudar} />
        <CampoForm label="Categoria">
          <SeletorDeCategoria vazio="Todas" value={form.categoriaId} aoMudar={categoriaId => mudar({ categoriaId })} />
        </CampoForm>
        <CampoForm label="Alertar a partir de" hint="Do teto; de 10% a 99%.">
          <CampoPercentual value={form.alertaPct ?? ALERTA_PADRAO_PCT} aoMudar={alertaPct => mudar({ alertaPct })} />
        </CampoForm>
        <LinhaDeMarcar
          className={CAMPO_INTEIRO}
          checked={!!anual}
          aoMudar={tem => mudar({ anual: tem ? { tipo: form.tipo } : null })}
        >
          Vigiar também o ano
        </LinhaDeMarcar>
        {anual && (
          <CamposDoTeto
            de="do ano"
            teto={anual}
            erros={{ tipo: erros.tipoDoAno, teto: erros.tetoDoAno }}
            mudar={novo => mudar({ anual: { ...anual, ...novo } })}
          />
        )}
      </GradeDoFormulario>
      <CartoesDeOpcao rotulo="Quando passar do teto" valor={modo} opcoes={MODOS} aoMudar={modo => mudar({ modo })} />
      <CampoForm label="Observação">
        <CaixaDeTexto
          maxLength={MAXIMO_DA_OBSERVACAO}
          value={form.observacao ?? ''}
          aoMudar={observacao => mudar({ observacao })}
        />
      </CampoForm>
      <Historico {...limite} />
    </JanelaDeAcao>
  )
}
