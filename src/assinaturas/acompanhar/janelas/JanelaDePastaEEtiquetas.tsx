/*
 * Edits the folder and labels of a document without overwriting what others changed meanwhile. The
 * values seen on opening are frozen, the form edits its own copies, and the props keep bringing
 * the current state. On saving, confirmar merges the three and passes the result to aoConfirmar.
 */
import { useState } from 'react'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { MAXIMO_DE_ETIQUETAS } from '../../envelope/constantes'
import { MarcadorDeEtiquetas } from '../../organizar/MarcadorDeEtiquetas'
import { LIMITE_DO_NOME_DA_PASTA, normalizarPasta } from '../../organizar/pastas'
import type { EtiquetaDeAssinatura } from '../../tipos'
import { JanelaDoDocumento, type PropsDaJanela, RotuloComApoio } from './JanelaDoDocumento'

interface Props extends PropsDaJanela {
  pastaAtual: string
  etiquetasAtuais: readonly string[]
  etiquetas: readonly EtiquetaDeAssinatura[]
  /** As pastas que existem. */
  caminhos: readonly string[]
  aoConfirmar: (pasta: string, etiquetas: string[]) => void
}

/**
 * Wraps each id in an object, the item shape handed to juntarEdicoes; confirmar unwraps them
 * afterwards.
 */
const comIds = (ids: readonly string[]) => ids.map(id => ({ id }))

export function JanelaDePastaEEtiquetas({
  pastaAtual,
  etiquetasAtuais,
  etiquetas,
  caminhos,
  aoConfirmar,
  ...janela
}: Props) {
  const existe = (id: string) => etiquetas.some(outra => outra.id === id)
  // State with no setter, so it keeps the first render's values when the props change. Reading the
  // props instead would make a colleague's edit look like something undone here.
  const [aoAbrir] = useState(() => ({ pasta: pastaAtual, etiquetas: etiquetasAtuais.filter(existe) }))
  const [pasta, setPasta] = useState(aoAbrir.pasta)
  const [nova, setNova] = useState('')
  const [marcadas, setMarcadas] = useState(aoAbrir.etiquetas)
  // Null means an invalid path, which blocks saving; a blank field is valid and leaves the
  // selected folder in force.
  const caminhoNovo = normalizarPasta(nova)
  // The current folder joins the list even if caminhos lacks it, and the Set avoids a duplicate:
  // RH and Contratos with RH current give two options.
  const opcoes = [...new Set([...caminhos, pastaAtual])].filter(Boolean).sort(compararTexto)

  /** O que um colega mudou enquanto a janela esteve aberta fica. */
  function confirmar() {
    // The order is base, this window's edits, current state. If the base has RH, the form still
    // has RH and the document now has Contratos, the result is Contratos.
    const juntas = juntarEdicoes(
      { pasta: aoAbrir.pasta, etiquetas: comIds(aoAbrir.etiquetas) },
      { pasta: caminhoNovo || pasta, etiquetas: comIds(marcadas) },
      { pasta: pastaAtual, etiquetas: comIds(etiquetasAtuais) },
    )
    const ids = juntas.etiquetas.map(({ id }) => id)
    // Sem nenhuma para comparar, a leitura pode ter falhado: as do documento ficam.
    aoConfirmar(juntas.pasta, etiquetas.length ? ids.filter(existe) : ids)
  }

  return (
    <JanelaDoDocumento
      {...janela}
      titulo="Pasta e etiquetas"
      rotulo="Salvar"
      fazendo="Salvando…"
      vale={caminhoNovo !== null}
      aoConfirmar={confirmar}
    >
      <CampoForm label="Pasta">
        <Selecao vazio="Sem pasta" opcoes={opcoes} value={pasta} aoEscolher={setPasta} />
      </CampoForm>
      <CampoForm
        label={<RotuloComApoio nome="Ou uma pasta nova" apoio="opcional" />}
        error={caminhoNovo === null && `Até 4 níveis separados por "/", até ${LIMITE_DO_NOME_DA_PASTA} letras cada.`}
      >
        <CampoTexto placeholder="Ex.: Contratos/2026" value={nova} aoMudar={setNova} />
      </CampoForm>
      <GrupoForm label="Etiquetas">
        <MarcadorDeEtiquetas todas={etiquetas} marcadas={marcadas} aoMudar={setMarcadas} maximo={MAXIMO_DE_ETIQUETAS} />
      </GrupoForm>
      <p className="text-xs text-slate-600">
        Mudar a pasta ou as etiquetas não mexe no documento assinado — fica registrado no histórico.
      </p>
    </JanelaDoDocumento>
  )
}
