/*
 * Lists the documents issued from one model in a drawer, highest number first, and reopens any
 * that still has its values. The query follows `quantos`: "Mostrar mais" raises it and the
 * collection is read again with the larger limit. Opening rebuilds the paper from the stored
 * document, with the brand of the company recorded in it.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useMarcaDaCarta } from '../../cartas/useMarcaDaCarta'
import { rotuloDoCampo } from '../campos/camposAutomaticos'
import type { ModeloGuardado } from '../modelo'
import type { DocumentoEmitido } from './documentoEmitido'
import { papelDosEmitidos } from './emitirDocumentos'

interface Props {
  modelo: ModeloGuardado
  empresas: readonly Empresa[]
  aoFechar: () => void
}

/**
 * Both the first limit and the step: 30, then 60, then 90.
 */
const POR_VEZ = 30

/**
 * An empty name has two meanings. If the values are still there, the document is about nobody and
 * the label stays empty; if they are gone too, the person was erased and the text says so.
 */
const nomeDoAlvo = ({ alvo, valores }: DocumentoEmitido): string =>
  alvo.nome || (valores ? '' : 'Pessoa apagada do sistema')

/** Os que saíram deste modelo, do último ao primeiro: cada um abre como era no dia. */
export function DocumentosEmitidos({ modelo, empresas, aoFechar }: Props) {
  const notify = useToast()
  const marcaDe = useMarcaDaCarta(empresas)
  const [quantos, setQuantos] = useState(POR_VEZ)
  // The limit replaces paging: each step reads again from the top. The button shows while the list
  // fills the limit, so with exactly 30 documents it still appears; one more click raises the
  // limit to 60, 30 no longer reaches it and the button goes.
  const { data, carregando, erro } = useCollection(
    'documentos_emitidos',
    onde('modeloId', '==', modelo.id),
    ordenarPor('numero', 'desc'),
    limitar(quantos),
  )

  function abrir(documento: DocumentoEmitido) {
    // `papelDosEmitidos` takes a list, so a single document goes in an array. A null company
    // becomes an empty string because `marcaDe` is given text.
    const papel = papelDosEmitidos([documento], ({ empresaId }) => marcaDe({ empresaId: empresaId ?? '' }))
    // The returned text, if any, is the reason the paper did not open, and it goes to the user as
    // it is.
    const problema = abrirPapel(papel, 'o documento')
    if (problema) notify(problema, 'error')
  }

  // The skeleton shows only while there are no rows, so rows already at hand are not replaced by
  // it when more are loading. The empty notice also waits for the absence of an error, otherwise a
  // failed read would look like a model never used. Rows without values have no button, as there
  // is nothing left to print.
  return (
    <Gaveta aberto aoFechar={aoFechar} titulo="Documentos emitidos" subtitulo={modelo.nome}>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os documentos emitidos')} />}
      {carregando && !data.length && <Esqueleto linhas={5} altura="h-14" />}
      {!carregando && !erro && !data.length && <Vazio titulo="Nenhum documento saiu deste modelo ainda." />}
      <ul className="divide-y divide-slate-200">
        {data.map(documento => (
          <li key={documento.id} className="flex items-center gap-3 py-2.5">
            <div className="min-w-0 flex-1">
              <p className="truncate font-medium text-slate-900">
                {[`Nº ${documento.numero}`, nomeDoAlvo(documento)].filter(Boolean).join(' · ')}
              </p>
              <p className="text-xs text-slate-600">
                {dataHoraBr(documento.emitidoEmISO)}, {documento.emitidoPor.nome}
              </p>
              {documento.lacunas.length > 0 && (
                <p className="text-xs text-amber-800">
                  Em branco: {documento.lacunas.map(campo => rotuloDoCampo(campo, documento.campos)).join(', ')}
                  {documento.motivoDasLacunas && ` (${documento.motivoDasLacunas})`}
                </p>
              )}
            </div>
            {documento.valores && (
              <Botao
                variante="secundario"
                aria-label={`Abrir o nº ${documento.numero}`}
                onClick={() => abrir(documento)}
              >
                Abrir
              </Botao>
            )}
          </li>
        ))}
      </ul>
      {data.length >= quantos && (
        <Botao variante="fantasma" onClick={() => setQuantos(quantos + POR_VEZ)}>
          Mostrar mais
        </Botao>
      )}
    </Gaveta>
  )
}
