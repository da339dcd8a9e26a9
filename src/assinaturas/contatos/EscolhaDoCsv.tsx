/*
 * Lets the person pick a CSV file and passes its decoded text to aoLer, or shows why the file
 * cannot be used. Refusals come back from lerArquivoCsv as values rather than exceptions, so the
 * component handles success and failure from a single result.
 */
import { useRef, useState } from 'react'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'

/**
 * 2,097,152 bytes; a file of exactly this size still passes.
 */
const TAMANHO_MAXIMO = 2 * 1_048_576

/** O texto do arquivo, ou por que ele não serve. */
async function lerArquivoCsv(arquivo: File): Promise<{ texto: string } | { erro: string }> {
  const { name, size } = arquivo
  // Size is tested first, so a 3 MB .xlsx is told to split the sheet, not to convert it.
  if (size > TAMANHO_MAXIMO) return { erro: `"${name}" tem mais de 2 MB — divida a planilha.` }
  // The picker accepts Excel files on purpose, so that this explanation can be given. Only the
  // name is checked, in any letter case.
  if (/\.xlsx?$/i.test(name))
    return {
      erro: 'Planilha do Excel (.xlsx) não se lê direto: use "Salvar como" → "CSV" no Excel e envie o CSV.',
    }
  try {
    // The await inside the try is what brings a failed read to the catch below.
    return { texto: decodificarTexto(await arquivo.arrayBuffer()) }
  } catch (erro) {
    return { erro: `Não consegui ler "${name}": ${motivoDoErro(erro)}.` }
  }
}

export function EscolhaDoCsv({ aoLer }: { aoLer: (texto: string) => void }) {
  // Lets the visible button open the file picker by forwarding its click to the input.
  const seletor = useRef<HTMLInputElement>(null)
  const [erro, setErro] = useState('')
  async function escolher(arquivo: File) {
    const lido = await lerArquivoCsv(arquivo)
    // Also clears the message of an earlier refusal once a file is read.
    setErro('erro' in lido ? lido.erro : '')
    if ('texto' in lido) aoLer(lido.texto)
  }
  return (
    <div className="flex flex-col items-start gap-2">
      <SeletorDeArquivo
        ref={seletor}
        accept=".csv,text/csv,text/plain,.xlsx,.xls"
        aria-label="Arquivo CSV"
        aoEscolher={([arquivo]) => void escolher(arquivo)}
      />
      <Botao variante="secundario" onClick={() => seletor.current?.click()}>
        Escolher arquivo CSV
      </Botao>
      {erro && <NotaDoFormulario tom="erro">{erro}</NotaDoFormulario>}
    </div>
  )
}
