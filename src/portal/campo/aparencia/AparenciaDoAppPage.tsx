/*
 * Lets the company choose, copy, edit and preview the colour models of the field app. The stored
 * document is read and normalised, then edited as a draft; choosing a default, copying, editing
 * and deleting change only that draft. Saving normalises it again, asks about colours that are
 * hard to read, and writes it against the state the draft started from. The model being viewed is
 * kept apart from the draft, so looking at one does not count as a change.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { Registro } from '@/data/leituras/colecoes'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import {
  type AparenciaDoCampo,
  catalogoDeModelos,
  DOCUMENTO_DA_APARENCIA,
  MAXIMO_DE_MODELOS,
  type ModeloDeAparencia,
  normalizarAparencia,
} from './aparencia'
import { EditorDoModelo } from './EditorDoModelo'
import { EscolhaDoModelo } from './EscolhaDoModelo'
import { dificeisDeLer, montarTema, problemasDeContraste } from './montarTema'
import { PreviaDoAplicativo } from './PreviaDoAplicativo'
import { TEMA_DE_SEMPRE, temaPronto } from './temasProntos'

/**
 * Resolves to true at once when there is nothing hard to read; otherwise the person's answer
 * decides. Poor contrast is a warning here and does not forbid saving.
 */
async function podeSalvar(aparencia: AparenciaDoCampo): Promise<boolean> {
  const dificeis = dificeisDeLer(aparencia)
  if (!dificeis.length) return true
  return pedirConfirmacao({
    titulo: 'Salvar com cores difíceis de ler?',
    tom: 'atencao',
    mensagem: `${dificeis.join(' ')} Quem usa o aplicativo na rua, no sol, pode não conseguir ler. Você pode voltar e ajustar, ou salvar assim mesmo.`,
    confirmar: 'Salvar assim mesmo',
  })
}

/**
 * Aparencia is mounted only after the document has loaded without error, so its draft does not
 * start from data still on the way.
 */
export function AparenciaDoAppPage() {
  const { data, carregando, erro } = useDoc<Registro>('config', DOCUMENTO_DA_APARENCIA)
  return (
    <Pagina>
      <TituloDaPagina subtitulo="As cores do aplicativo que a equipe usa no celular." />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a aparência do aplicativo')} />
      ) : carregando ? (
        <Esqueleto linhas={6} altura="h-16" />
      ) : (
        <Aparencia guardada={normalizarAparencia(data)} />
      )}
    </Pagina>
  )
}

function Aparencia({ guardada }: { guardada: AparenciaDoCampo }) {
  const { profile } = useAuth()
  const { nomeExibicao, logoDataUrl, corPrimaria, corMenu, corDoSistema } = useIdentidadeVisual()
  // form is the draft shown on screen and aoAbrir the state it started from, which salvar passes
  // along with the new one.
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(guardada)
  // Null means no model was picked yet, and the view follows the default.
  const [vendoId, ver] = useState<string | null>(null)
  const { gravar, gravando } = useGravacao({
    frase: erro => `Não consegui salvar: ${motivoDoErro(erro)}. Nada foi mudado nos celulares.`,
  })
  usePerguntaAoSair({ alterada: alterado, salvando: gravando })
  const { modelos, padraoId, pessoaPodeTrocar } = form
  const catalogo = catalogoDeModelos(form)
  // The id being viewed can vanish from the catalogue, for instance when a new copy is discarded
  // with the draft. The first model then takes its place, so there is something to show.
  const modelo = catalogo.find(({ id }) => id === (vendoId ?? padraoId)) ?? catalogo[0]!
  // A model whose id is not that of a ready theme belongs to the company. Only those can be edited
  // or deleted; ready ones can be copied or made the default.
  const daEmpresa = !temaPronto(modelo.id)
  const problemas = problemasDeContraste(modelo)
  // The labels also serve as React keys in CampoDeCor, so they must differ from one another. The
  // system colour is offered only when there is one.
  const daMarca = [
    { rotulo: 'Cor dos papéis', cor: corPrimaria },
    { rotulo: 'Fundo do menu', cor: corMenu },
    ...(corDoSistema ? [{ rotulo: 'Cor do sistema', cor: corDoSistema }] : []),
  ]

  function copiar() {
    // The spread comes first so that the new id and name replace the copied ones. With two company
    // models the copy is called "Modelo 3". The id is what tells models apart; the name is free
    // text.
    const copia = { ...modelo, id: novoId(), nome: `Modelo ${modelos.length + 1}` }
    mudar({ modelos: [...modelos, copia] })
    // Moves the view to the copy, so the editor opens on it and not on the source.
    ver(copia.id)
  }

  // Replaces just the fields in mudanca, one level deep: whoever changes a colour must send the
  // whole cores object. An id outside modelos matches nothing and leaves the list as it was.
  const editar = (mudanca: Partial<ModeloDeAparencia>) =>
    mudar({ modelos: modelos.map(outro => (outro.id === modelo.id ? { ...outro, ...mudanca } : outro)) })

  async function apagar() {
    // Decided before the question, because the warning differs: losing the default affects the
    // whole company, losing another model affects only those who chose it.
    const ehPadrao = modelo.id === padraoId
    const confirmou = await pedirConfirmacao({
      titulo: `Apagar o modelo "${modelo.nome}"?`,
      tom: 'perigo',
      mensagem: ehPadrao
        ? 'Ele é o padrão da empresa: ao salvar, o aplicativo de todos volta para o Corporativo Clássico.'
        : 'Quem escolheu este modelo no celular volta para o padrão da empresa.',
      confirmar: 'Apagar',
    })
    if (!confirmou) return
    const novoPadrao = ehPadrao ? TEMA_DE_SEMPRE : padraoId
    // The list and the default change in a single step, so the draft never points to a default
    // that was just removed. Nothing is written until the person saves.
    mudar({ modelos: modelos.filter(({ id }) => id !== modelo.id), padraoId: novoPadrao })
    ver(novoPadrao)
  }

  async function salvar() {
    // Normalised before the contrast check, so what is judged is exactly what gets written.
    const pronta = normalizarAparencia(form)
    if (!(await podeSalvar(pronta))) return
    await gravar(async () => {
      // If the write fails, the lines below do not run and the draft stays on screen for another
      // try. The author recorded is the name, then the e-mail, then an empty text.
      await gravarEdicao('config', DOCUMENTO_DA_APARENCIA, aoAbrir, pronta, {
        criar: true,
        sempre: { atualizadoPorNome: profile?.nome || profile?.email || '' },
      })
      // Dropped only after the write succeeds; from then on the page shows the stored appearance.
      descartar()
      return 'Aparência salva. O aplicativo de cada pessoa muda na próxima vez que abrir ou recarregar.'
    })
  }

  // The fieldset disables its controls during a save, so the draft does not change under the
  // write. The editor is keyed by model id and starts afresh on each switch, leaving no half-typed
  // colour behind for the next model.
  return (
    <SecaoDaPagina>
      <div className="mb-5 grid grid-cols-1 items-start gap-6 lg:grid-cols-[minmax(0,1fr)_300px]">
        <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-5">
          <EscolhaDoModelo modelos={modelos} padraoId={padraoId} escolhido={modelo.id} aoEscolher={ver} />
          <div className="flex flex-wrap gap-2">
            <Botao
              variante="secundario"
              disabled={modelo.id === padraoId}
              onClick={() => mudar({ padraoId: modelo.id })}
            >
              Tornar padrão da empresa
            </Botao>
            <Botao variante="secundario" disabled={modelos.length >= MAXIMO_DE_MODELOS} onClick={copiar}>
              Novo modelo a partir deste
            </Botao>
            {daEmpresa && (
              <Botao variante="fantasma" onClick={() => void apagar()}>
                Apagar
              </Botao>
            )}
          </div>
          <LinhaDeMarcar
            checked={pessoaPodeTrocar}
            aoMudar={pode => mudar({ pessoaPodeTrocar: pode })}
            detalhe="Ela troca no início do aplicativo, e vale só no celular dela."
          >
            Cada pessoa pode escolher outro modelo
          </LinhaDeMarcar>
          {problemas.length > 0 && (
            <Aviso papel="status">
              <ul>
                {problemas.map(problema => (
                  <li key={problema}>{problema}</li>
                ))}
              </ul>
            </Aviso>
          )}
          {daEmpresa && <EditorDoModelo key={modelo.id} modelo={modelo} daMarca={daMarca} aoMudar={editar} />}
        </fieldset>
        <div className="lg:sticky lg:top-4">
          <PreviaDoAplicativo
            tema={montarTema(modelo)}
            mostrarLogo={modelo.mostrarLogo}
            empresa={nomeExibicao}
            logoDataUrl={logoDataUrl}
          />
        </div>
      </div>
      <BarraDeSalvar
        rotulo="Salvar aparência"
        mudou={alterado}
        salvando={gravando}
        podeGravar
        aoSalvar={() => void salvar()}
        aoDescartar={descartar}
      />
    </SecaoDaPagina>
  )
}
