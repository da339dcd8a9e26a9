/*
 * Takes a file chosen by the visitor, computes its hash in the browser and asks through chamar
 * whether that hash belongs to the document with this code. A single state object goes from parado
 * through calculando and conferindo to pronto or falhou, and everything on screen derives from it.
 * escolher starts a new run and hands the hash to conferir. The retry button calls conferir
 * directly with the stored hash, so a failed request does not need the file again.
 */
import { CircleCheck, CircleX, FileSearch } from 'lucide-react'
import { type ChangeEvent, useRef, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { BotaoSecundario, Carregando } from '../assinar/pecas/botoes'
import { reacaoAoErro } from '../assinar/reacaoAoErro'
import { hashDoArquivo } from '../assinar/useDocumentosDoLink'
import type { ArquivoConferido } from '../contratos'
import { limiteParaConferir, veredictoDoArquivo } from './veredictoDoArquivo'

interface Props {
  codigo: string
  chamar: (pedido: { codigo: string; hash: string }) => Promise<{ arquivo?: ArquivoConferido }>
}

interface Conferencia {
  estado: 'parado' | 'calculando' | 'conferindo' | 'pronto' | 'falhou'
  nome: string
  /**
   * Empty until the hash is computed. A failure with a hash came from the request and offers a
   * retry; one without it needs another file.
   */
  hash: string
  /**
   * Says something only in pronto, where null means that the file matched nothing.
   */
  arquivo: ArquivoConferido
  falha: string
}

const PARADO: Conferencia = { estado: 'parado', nome: '', hash: '', arquivo: null, falha: '' }
const SEM_CONTA = 'Este navegador não consegue calcular a impressão digital do arquivo. Tente num navegador atualizado.'
const CORES = {
  ok: 'border-emerald-300 bg-emerald-50 text-emerald-950',
  erro: 'border-red-300 bg-red-50 text-red-950',
  neutro: 'border-sky-300 bg-sky-50 text-sky-950',
}

/** O arquivo fica no aparelho: só sai daqui a impressão digital dele. */
export function ConferirArquivo({ codigo, chamar }: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  const [conferencia, setConferencia] = useState(PARADO)
  const { estado, nome, hash, arquivo, falha } = conferencia
  // Merges over the latest state, not the one this render captured: the size refusal comes right
  // after the reset in the same call, and would otherwise bring back the previous file's name.
  const mudar = (mudanca: Partial<Conferencia>) => setConferencia(antes => ({ ...antes, ...mudanca }))
  const falhar = (falha: string) => mudar({ estado: 'falhou', falha })

  async function conferir(impressao: string) {
    // The hash is stored before the request so that the retry button has it if the request fails.
    mudar({ estado: 'conferindo', hash: impressao, falha: '' })
    try {
      const resposta = await chamar({ codigo, hash: impressao })
      mudar({ estado: 'pronto', arquivo: resposta.arquivo ?? null })
    } catch (erro) {
      falhar(reacaoAoErro(erro, navigator.onLine).texto)
    }
  }

  async function escolher({ target }: ChangeEvent<HTMLInputElement>) {
    // Read before the input is cleared, because clearing it also empties its list of files.
    const escolhido = target.files?.[0]
    // O mesmo arquivo, escolhido de novo, tem de contar como outra escolha.
    target.value = ''
    // Nothing chosen leaves the previous result on screen.
    if (!escolhido) return
    // Starts again from PARADO instead of merging, or the previous file's hash and verdict would
    // sit under the new name.
    setConferencia({ ...PARADO, estado: 'calculando', nome: escolhido.name })
    // Tested before arrayBuffer, which loads the whole file into memory. A file of exactly the
    // limit still passes.
    if (escolhido.size > limiteParaConferir) return falhar('Arquivo grande demais para conferir aqui.')
    let impressao: string | undefined
    try {
      impressao = await hashDoArquivo(await escolhido.arrayBuffer())
    } catch (erro) {
      return falhar(`Não consegui ler o arquivo (${(erro as Error | null)?.message || 'erro desconhecido'}).`)
    }
    if (!impressao) return falhar(SEM_CONTA)
    await conferir(impressao)
  }

  // The button is off during both steps, so two runs do not compete for the same state.
  const ocupado = estado === 'calculando' || estado === 'conferindo'
  // veredictoDoArquivo reads null as a mismatch, so it may only be asked once the server has
  // answered.
  const veredicto = estado === 'pronto' ? veredictoDoArquivo(arquivo) : null
  // The neutral verdict shares the check mark with ok; colour and words tell them apart.
  const Icone = veredicto?.tom === 'erro' ? CircleX : CircleCheck
  return (
    <Cartao className="flex flex-col gap-3">
      <h2 className="flex items-center gap-2 font-semibold">
        <FileSearch aria-hidden size={20} className="shrink-0 text-slate-600" />
        Conferir um arquivo
      </h2>
      <p>
        Escolha o PDF que você tem. A conferência é feita no seu aparelho: o arquivo <strong>não é enviado</strong> — só
        a impressão digital dele.
      </p>
      <input
        ref={seletor}
        type="file"
        accept="application/pdf,.pdf"
        aria-label="Arquivo para conferir"
        className="hidden"
        onChange={escolher}
      />
      <BotaoSecundario desligado={ocupado} onClick={() => seletor.current?.click()}>
        {nome ? 'Escolher outro arquivo' : 'Escolher o arquivo'}
      </BotaoSecundario>
      {nome && <p className="break-words text-slate-700">Arquivo: {nome}</p>}
      {ocupado && <Carregando texto={estado === 'calculando' ? 'Calculando a impressão digital…' : 'Conferindo…'} />}
      {estado === 'falhou' && (
        <Aviso
          gravidade="impede"
          papel="alert"
          className="text-base"
          acoes={
            hash && (
              <Botao variante="secundario" onClick={() => conferir(hash)}>
                Tentar de novo
              </Botao>
            )
          }
        >
          {falha}
        </Aviso>
      )}
      {veredicto && (
        <div role="status" className={`flex items-start gap-2 rounded-lg border p-3 ${CORES[veredicto.tom]}`}>
          <Icone aria-hidden size={22} className="shrink-0" />
          <div ref={ditoAoAparecer} className="min-w-0">
            <p className="font-semibold">{veredicto.titulo}</p>
            <p>{veredicto.detalhe}</p>
          </div>
        </div>
      )}
      {hash && <p className="text-sm break-all text-slate-600">SHA-256 calculado: {hash}</p>}
    </Cartao>
  )
}
