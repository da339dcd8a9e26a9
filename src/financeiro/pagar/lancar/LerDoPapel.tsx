/*
 * Fills the draft from a pasted boleto line or from the XML of an invoice. Both readers return the
 * same pair, the fields found and a note on how the reading went, and `preencher` applies it. The
 * note on screen is always that of the latest reading, and a result without one clears it.
 */
import { FileCode } from 'lucide-react'
import { useRef, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { type Preenchimento, preencherPelaNota, preencherPeloBoleto } from './preencher'
import { type RascunhoDaDespesa, rascunhoDe } from './rascunho'

interface Props {
  form: RascunhoDaDespesa
  /**
   * Takes a function because the XML is read asynchronously: the fields must merge into the draft
   * as it stands when the reading ends.
   */
  mudar: (mudanca: (antes: RascunhoDaDespesa) => RascunhoDaDespesa) => void
}

export function LerDoPapel({ form, mudar }: Props) {
  const { fornecedores } = useFornecedores()
  const { fechadoAte } = useParametrosDP().config
  const seletor = useRef<HTMLInputElement>(null)
  // Holds the text as typed, which may be incomplete and differ from the line kept in the draft.
  const [digitado, setDigitado] = useState(form.linhaDigitavel)
  const [nota, setNota] = useState<Preenchimento['nota']>(null)

  function preencher({ campos, nota }: Preenchimento) {
    setNota(nota)
    // The fields read win over what was there, and `rascunhoDe` turns the merge into a draft
    // again.
    mudar(antes => rascunhoDe({ ...antes, ...campos }))
  }

  // Runs at every change of the field, so a half-typed line is also submitted to the reader.
  function digitar(texto: string) {
    setDigitado(texto)
    // A line recognised here replaces the '' placed before the spread below.
    const { campos, nota } = preencherPeloBoleto(texto, form, hoje(), fechadoAte)
    // A linha lida antes não pode ficar guardada por trás de um campo que mostra outra.
    preencher({ campos: { linhaDigitavel: '', ...campos }, nota })
  }

  // The button opens the file picker through the ref. Any tone other than 'ok' shows the note as
  // an impediment.
  return (
    <>
      <div data-preenche-por-voce className="flex flex-wrap items-end gap-2">
        <CampoForm label="Linha digitável do boleto" className="min-w-56 flex-1">
          <CampoTexto
            inputMode="numeric"
            placeholder="Cole a linha para preencher valor e vencimento"
            value={digitado}
            aoMudar={digitar}
          />
        </CampoForm>
        <SeletorDeArquivo
          ref={seletor}
          aria-label="XML da nota"
          accept=".xml,text/xml,application/xml"
          aoEscolher={async ([xml]) =>
            preencher(preencherPelaNota(decodificarTexto(await xml.arrayBuffer()), fornecedores, fechadoAte))
          }
        />
        <Botao
          variante="secundario"
          icone={<FileCode aria-hidden size={16} />}
          onClick={() => seletor.current?.click()}
        >
          Ler o XML da nota
        </Botao>
      </div>
      {nota && (
        <Aviso gravidade={nota.tom === 'ok' ? 'certo' : 'impede'} papel="status">
          {nota.texto}
        </Aviso>
      )}
    </>
  )
}
