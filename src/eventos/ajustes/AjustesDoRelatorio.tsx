/*
 * Edits the phrases of the report and the text for how each risk was treated, next to a library of
 * whole text sets that can be kept for reuse. The draft lives in AjustesDoRelatorio: the library
 * receives it as emEdicao and hands a stored set back through aoUsar, which is the draft's own
 * mudar. The two halves save separately, the library to the eventos_modelos document and the draft
 * through useGravarConfig called without a document name. Field edits stay in the draft until
 * aoSalvar runs.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { type ChaveDaFrase, FRASES_DO_RELATORIO, type FraseDoRelatorio } from '../textos/textosDoRelatorio'
import { type BibliotecasDosEventos, idDeModelo, type ModeloDeTextosDoRelatorio, nomeJaUsado } from './bibliotecas'
import { CampoComLugares } from './CampoComLugares'
import {
  fraseDosTextosSalvos,
  type TextosDaNoite,
  textosDaNoite,
  textosParaGravar,
  tratamentoPadrao,
} from './textosDaNoite'
import { type PropsDosAjustes, useGravarConfig } from './useGravarConfig'

/**
 * emEdicao is the draft as it stands on screen, so a model stored from it includes edits that have
 * not been saved yet.
 */
interface PropsDaBiblioteca {
  emEdicao: TextosDaNoite
  aoUsar: (textos: TextosDaNoite) => void
}

/** Textos inteiros guardados: trazem-se para a edição, e só valem depois de salvos. */
function BibliotecaDeTextos({ emEdicao, aoUsar }: PropsDaBiblioteca) {
  // ModelosDeEmail reads and writes this same document, under the keys emails and emailEmUso.
  const { data } = useDoc('config', 'eventos_modelos')
  const { salvar, gravando, podeMudar } = useGravarConfig('eventos_modelos')
  const notify = useToast()
  const [nome, setNome] = useState('')
  // With no document, or a document without this key, the library counts as an empty list, so the
  // first model can be added without a special case.
  const guardados = (data as BibliotecasDosEventos | null)?.textosDoRelatorio ?? []
  // Each change to the library hands salvar the list as it was read and the whole list that
  // replaces it. Both sides name just textosDoRelatorio, so the e-mail keys of the document stay
  // out of the change. The promise goes back to the caller, which can wait for the outcome.
  const trocar = (lista: ModeloDeTextosDoRelatorio[], feito: string, oQueSeFazia: string) =>
    salvar({ textosDoRelatorio: guardados }, { textosDoRelatorio: lista }, feito, oQueSeFazia)

  async function guardar() {
    const limpo = nome.trim()
    if (!limpo) return notify('Dê um nome ao modelo (ex.: "Modelo 2 — evento grande").', 'error')
    // The check uses the trimmed name, the same form that is stored, so spaces around a name do
    // not make it a new one.
    if (nomeJaUsado(guardados, limpo)) return notify('Já existe um modelo com esse nome.', 'error')
    const novo = { id: idDeModelo('m'), nome: limpo, textos: emEdicao, criadoEm: agoraEmISO() }
    // The name box is emptied only when the write succeeds; after a failure the typed name is
    // still there for another try.
    if (await trocar([...guardados, novo], `Modelo "${limpo}" guardado na biblioteca.`, 'guardar o modelo')) setNome('')
  }
  async function renomear(modelo: ModeloDeTextosDoRelatorio) {
    const novo = await pedirTexto({
      titulo: 'Renomear o modelo',
      tom: 'info',
      detalhes: [{ rotulo: 'Nome atual', valor: modelo.nome }],
      rotulo: 'Novo nome do modelo',
      inicial: modelo.nome,
      umaLinha: true,
      confirmar: 'Renomear',
    })
    // No answer, a blank answer and the unchanged name all stop here, before anything is written.
    const limpo = novo?.trim()
    if (!limpo || limpo === modelo.nome) return
    // Matching goes by id and replaces just the name, so the model keeps its place in the list,
    // its texts and its creation date.
    const lista = guardados.map(m => (m.id === modelo.id ? { ...m, nome: limpo } : m))
    await trocar(lista, 'Modelo renomeado.', 'renomear o modelo')
  }
  async function excluir(modelo: ModeloDeTextosDoRelatorio) {
    const sim = await pedirConfirmacao({
      titulo: 'Excluir o modelo?',
      tom: 'perigo',
      mensagem: 'O texto que está no ar não muda — some só este modelo guardado.',
      detalhes: [{ rotulo: 'Modelo', valor: modelo.nome }],
      confirmar: 'Excluir o modelo',
      cancelar: 'Manter',
    })
    // Without a yes nothing is written. The filter goes by id, and the draft is left alone even if
    // its texts came from this model.
    if (sim)
      await trocar(
        guardados.filter(m => m.id !== modelo.id),
        'Modelo excluído.',
        'excluir o modelo',
      )
  }

  // "Trazer" is not tied to gravando, because it changes the draft and writes nothing; rename and
  // delete wait until a running write ends. The row for storing a new model appears only for those
  // who may change the settings.
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <h3 className="text-sm font-semibold text-slate-900">Textos guardados</h3>
      {!guardados.length && (
        <NotaDoFormulario>Nenhum ainda. Guarde os textos abaixo para os usar outra vez.</NotaDoFormulario>
      )}
      <ul className="flex flex-col gap-1">
        {guardados.map(modelo => (
          <li key={modelo.id} className="flex flex-wrap items-center gap-2">
            <span className="min-w-0 flex-1 text-sm">
              {modelo.nome} <span className="text-slate-500">de {diaBr(modelo.criadoEm)}</span>
            </span>
            <Botao
              variante="escritorio"
              aria-label={`Trazer ${modelo.nome} para a edição`}
              onClick={() => aoUsar(modelo.textos)}
            >
              Trazer
            </Botao>
            <BotaoIcone title={`Renomear ${modelo.nome}`} disabled={gravando} onClick={() => void renomear(modelo)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
            <BotaoIcone title={`Excluir ${modelo.nome}`} disabled={gravando} onClick={() => void excluir(modelo)}>
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          </li>
        ))}
      </ul>
      {podeMudar && (
        <div className="flex max-w-xl items-center gap-2" data-sem-aviso>
          <CampoTexto
            aria-label="Nome do modelo"
            placeholder="Nome do modelo"
            maxLength={80}
            value={nome}
            aoMudar={setNome}
          />
          <Botao variante="secundario" disabled={gravando} onClick={() => void guardar()}>
            Guardar
          </Botao>
        </div>
      )}
    </SecaoDaPagina>
  )
}

export function AjustesDoRelatorio({ cfg }: PropsDosAjustes) {
  const { podeMudar, salvar, gravando } = useGravarConfig()
  // form is what the fields show and aoAbrir is the starting point that aoSalvar passes as the
  // "before" side of the save.
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(textosDaNoite(cfg))
  usePerguntaAoSair({ alterada: alterado, salvando: gravando })

  async function aoSalvar() {
    // Computed once, so the success message describes exactly the texts that are sent.
    const agora = textosParaGravar(form)
    // Both sides go through textosParaGravar, which puts them in the same shape for salvar. The
    // draft is dropped only after a successful save, with the same call the discard button uses; a
    // failed save leaves the typed texts in place.
    if (await salvar(textosParaGravar(aoAbrir), agora, fraseDosTextosSalvos(agora))) descartar()
  }

  // The disabled fieldset switches off the native controls inside it, the library's included.
  // mudar takes a partial draft, so a change to one phrase or one risk rebuilds the whole inner
  // map: without the spread, the other entries would be missing from the new frases or
  // tratamentos. The phrase fields follow FRASES_DO_RELATORIO, while the risk fields follow the
  // keys already in form.tratamentos.
  return (
    <fieldset disabled={!podeMudar} className="flex min-w-0 flex-col gap-4">
      <BibliotecaDeTextos emEdicao={form} aoUsar={mudar} />
      <SecaoDaPagina className="flex flex-col gap-4">
        <h3 className="text-sm font-semibold text-slate-900">Frases do relatório</h3>
        {Object.entries<FraseDoRelatorio>(FRASES_DO_RELATORIO).map(([chave, { rotulo, padrao, lugares }]) => (
          <CampoComLugares
            key={chave}
            rotulo={rotulo}
            padrao={padrao}
            lugares={lugares}
            valor={form.frases[chave as ChaveDaFrase] ?? ''}
            aoMudar={texto => mudar({ frases: { ...form.frases, [chave]: texto } })}
          />
        ))}
      </SecaoDaPagina>
      <SecaoDaPagina className="flex flex-col gap-4">
        <h3 className="text-sm font-semibold text-slate-900">Como cada risco foi tratado</h3>
        {Object.entries(form.tratamentos).map(([risco, texto]) => (
          <CampoComLugares
            key={risco}
            rotulo={risco}
            padrao={tratamentoPadrao(risco)}
            lugares={[]}
            valor={texto}
            aoMudar={novo => mudar({ tratamentos: { ...form.tratamentos, [risco]: novo } })}
          />
        ))}
        <BarraDeSalvar
          rotulo="Salvar os textos"
          mudou={alterado}
          salvando={gravando}
          podeGravar={podeMudar}
          aoSalvar={() => void aoSalvar()}
          aoDescartar={descartar}
        />
      </SecaoDaPagina>
    </fieldset>
  )
}
