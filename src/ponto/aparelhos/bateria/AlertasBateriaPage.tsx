/*
 * Lets an administrator edit the ladder of battery alerts: at what charge each step begins, how
 * often it repeats, how strong it is and whether the central gets an e-mail. The page reads the
 * stored ladder and hands it to the editor, which works on a draft. On the way in, each step gains
 * a local key for React; on the way out, keys and incomplete steps are dropped before the write.
 * Validation looks at that same cleaned ladder, so what is checked is what is saved.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import {
  BotaoAdicionar,
  BotaoRemover,
  CartaoDeLinha,
  LinhaDeMarcar,
  NotaDoFormulario,
} from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import type { IntensidadeDoAlerta } from '@/shell/aparelho/aparelho'
import {
  type AlertasDeBateria,
  type DegrauDaBateria,
  ehDegrauValido,
  escadaPadraoDaBateria,
  INTENSIDADES,
  mesmaPorcentagem,
  normalizarAlertasBateria,
  problemaDaEscada,
} from './escada'
import { useEscadaDaBateria } from './useEscadaDaBateria'

/**
 * The key exists only on screen. A percentage cannot identify a step, because it changes while
 * being typed and may repeat for a moment; keyed by it, the field would be rebuilt and lose focus.
 */
type Linha = DegrauDaBateria & { chave: string }

const emLinha = (degrau: DegrauDaBateria): Linha => ({ ...degrau, chave: novoId() })
/**
 * The 0 appears as an empty field, so a new step asks for its percentage while the rest is already
 * filled in.
 */
const DEGRAU_NOVO: DegrauDaBateria = { pct: 0, repetirMin: 30, intensidade: 'aviso', avisarCentral: false }

interface PropsDoDegrau {
  degrau: DegrauDaBateria
  erro?: string | false | null
  /**
   * Receives only the fields that changed; the editor merges them over the step.
   */
  aoMudar: (mudanca: Partial<DegrauDaBateria>) => void
  aoRemover: () => void
}

function Degrau({ degrau, erro, aoMudar, aoRemover }: PropsDoDegrau) {
  // Zero and empty are the same here: clearing the field gives Number('') = 0, and 0 || '' shows
  // it empty again instead of leaving a "0" in front of what is typed next.
  const numero = (campo: 'pct' | 'repetirMin', max?: number) => (
    <CampoTexto
      type="number"
      inputMode="numeric"
      min={1}
      max={max}
      value={degrau[campo] || ''}
      aoMudar={texto => aoMudar({ [campo]: Number(texto) })}
    />
  )
  // The title follows the draft on each keystroke, and warns that an incomplete step will be left
  // out, since saving does not stop for it.
  return (
    <CartaoDeLinha
      titulo={ehDegrauValido(degrau) ? `Com ${degrau.pct}% ou menos` : 'Sem porcentagem: este degrau não será salvo'}
      acoes={<BotaoRemover rotulo="Remover o degrau" onClick={aoRemover} />}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Bateria (%)" error={erro}>
          {numero('pct', 100)}
        </CampoForm>
        <CampoForm label="Repetir a cada (min)">{numero('repetirMin')}</CampoForm>
        <CampoForm label="Intensidade">
          <Selecao
            value={degrau.intensidade}
            aoEscolher={intensidade => aoMudar({ intensidade: intensidade as IntensidadeDoAlerta })}
            opcoes={INTENSIDADES}
          />
        </CampoForm>
      </GradeDoFormulario>
      <p className="my-2 text-xs text-slate-600">{INTENSIDADES[degrau.intensidade].ajuda}</p>
      <LinhaDeMarcar checked={degrau.avisarCentral} aoMudar={avisarCentral => aoMudar({ avisarCentral })}>
        Avisar também a central, por e-mail
      </LinhaDeMarcar>
    </CartaoDeLinha>
  )
}

/**
 * Takes off the screen's keys, so that they reach neither the stored document nor the comparison
 * with it.
 */
const semAsChaves = ({ ativo, niveis }: { ativo: boolean; niveis: Linha[] }): AlertasDeBateria => ({
  ativo,
  niveis: niveis.map(({ chave: _, ...degrau }) => degrau),
})

function EditorDaEscada({ guardada, podeGravar }: { guardada: AlertasDeBateria; podeGravar: boolean }) {
  // Keys are created inside the initial function. Generating them on each render would change the
  // identity of every step and rebuild its fields.
  const { form, mudar, salvo, alterado, recomecar } = useRascunho(() => ({
    ...guardada,
    niveis: guardada.niveis.map(emLinha),
  }))
  const { gravar, gravando } = useGravacao()
  // The filter keeps the same objects as the form, key included, which lets an error found in this
  // list be shown on the right card.
  const validos = form.niveis.filter(ehDegrauValido)
  const escada = semAsChaves({ ...form, niveis: validos })
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => {
    const problema = problemaDaEscada(escada)
    // Comparing by reference keeps a step from counting as its own duplicate. Both sides of a pair
    // are marked: with 20, 20 and 10, the two steps of 20 get the message and the 10 does not.
    const repetidos = validos.filter(um => validos.some(outro => outro !== um && mesmaPorcentagem(um, outro)))
    return { escada: problema, ...Object.fromEntries(repetidos.map(({ chave }) => [chave, problema])) }
  })
  // Steps are replaced, never changed in place: the callers build a new list and find the edited
  // step by object identity.
  const trocarNiveis = (niveis: Linha[]) => mudar({ ...form, niveis })

  async function salvar() {
    // Stops before any write while the ladder has a problem; the draft stays as typed.
    if (cobrarErros()) return
    const gravou = await gravar(async () => {
      const opcoes = { criar: true, ler: normalizarAlertasBateria }
      // Sends the ladder as last saved along with the new one, both without keys and therefore in
      // the same shape.
      await gravarEdicao('config', 'bateria', semAsChaves(salvo), escada, opcoes)
      return 'Salvo! O servidor já passa a usar esta escada nos próximos 5 minutos.'
    }, 'gravar a escada de bateria')
    // Only after a successful write does the draft restart, with the valid steps alone, so the
    // incomplete ones leave the screen and it matches what was stored. The fieldset is disabled
    // during the write, so no typing is lost by restarting from this form.
    if (gravou) recomecar({ ...form, niveis: validos })
  }

  return (
    <SecaoDaPagina className="max-w-3xl">
      <fieldset disabled={!podeGravar || gravando} className="mb-5 flex min-w-0 flex-col gap-3">
        <LinhaDeMarcar checked={form.ativo} aoMudar={ativo => mudar({ ...form, ativo })}>
          Alertas de bateria ligados
        </LinhaDeMarcar>
        {form.niveis.map(linha => (
          <Degrau
            key={linha.chave}
            degrau={linha}
            erro={erros[linha.chave]}
            aoMudar={mudanca =>
              trocarNiveis(form.niveis.map(outra => (outra === linha ? { ...linha, ...mudanca } : outra)))
            }
            aoRemover={() => trocarNiveis(form.niveis.filter(outra => outra !== linha))}
          />
        ))}
        <div className="flex flex-wrap items-center justify-between gap-2">
          <BotaoAdicionar onClick={() => trocarNiveis([...form.niveis, emLinha(DEGRAU_NOVO)])}>
            Adicionar degrau
          </BotaoAdicionar>
          <Botao variante="fantasma" onClick={() => trocarNiveis(escadaPadraoDaBateria.map(emLinha))}>
            Voltar à escada padrão
          </Botao>
        </div>
        <NotaDoFormulario>
          Notificação com o aplicativo fechado: não configurado. O alerta aparece no aparelho que está com o sistema
          aberto.
        </NotaDoFormulario>
      </fieldset>
      <BarraDeSalvar
        rotulo="Salvar escada"
        mudou={alterado}
        salvando={gravando}
        podeGravar={podeGravar}
        aoSalvar={salvar}
        aoDescartar={() => recomecar(salvo)}
      />
    </SecaoDaPagina>
  )
}

export function AlertasBateriaPage() {
  const { ator } = useAuth()
  const { escada, carregando, erro } = useEscadaDaBateria()
  // The editor takes its draft from guardada when it mounts, so it waits for the reading to end
  // without error; otherwise someone could edit and save over a ladder that was never loaded.
  // Anyone who is not "Admin", or has no ator yet, sees the same form disabled.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Alertas de Bateria"
        subtitulo="Com quanta carga os relógios e os celulares de campo pedem a tomada, e com que insistência."
      />
      {carregando && <Esqueleto linhas={3} altura="h-28" />}
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a escada de bateria')} />}
      {!carregando && !erro && <EditorDaEscada guardada={escada} podeGravar={!!ator && temPapel(ator, 'Admin')} />}
    </Pagina>
  )
}
