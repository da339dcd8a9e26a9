/*
 * Holds the two cards of the second factor: one that sets up an authenticator and one that just
 * asks for its code. Setup first asks the server for a key, then shows it as a QR code, as text
 * and as a link, with the code form below. Both cards end in the same FormularioDoCodigo, which
 * calls aoPassar once the server accepts the code.
 */
import { useState } from 'react'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { ErrorBoundary } from '@/shell/erros/ErrorBoundary'
import { Girando } from '../Girando'
import { configurarDoisFatores } from './chamadas'
import { FormularioDoCodigo } from './FormularioDoCodigo'
import { Portao } from './Portao'
import { doisFatores } from './textos'

interface Props {
  aoPassar: () => void
}

export function ConfigurarDoisFatores({ aoPassar }: Props) {
  // Null until the server answers. Once set, the button gives way to the key and the form, so
  // gerar runs again only after a failure or a new mount, and a new mount no longer has this key.
  const [chave, setChave] = useState<{ endereco: string; segredo: string } | null>(null)
  const [gerando, setGerando] = useState(false)
  const [erro, setErro] = useState('')

  async function gerar() {
    setGerando(true)
    setErro('')
    try {
      setChave(await configurarDoisFatores({}))
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'configurar os dois fatores'))
    }
    // Reached after success and failure alike, because the catch does not rethrow; without it the
    // button would stay disabled after a failed attempt.
    setGerando(false)
  }

  return (
    <Portao titulo={doisFatores.tituloConfigurar}>
      <p>{doisFatores.explicacao}</p>
      {erro && <ErroComTentar mensagem={erro} />}
      {chave ? (
        <>
          <p className="font-medium text-slate-900">{doisFatores.passo1}</p>
          <div className="self-center">
            <ErrorBoundary discreta>
              <CodigoQr texto={chave.endereco} rotulo="Código QR para o aplicativo autenticador" tamanho={220} />
            </ErrorBoundary>
          </div>
          <p>
            {doisFatores.chave}:{' '}
            <code className="font-mono text-slate-900 select-all">{chave.segredo.match(/.{1,4}/g)?.join(' ')}</code>
          </p>
          <a href={chave.endereco} className="font-medium text-marca-700 underline-offset-2 hover:underline">
            {doisFatores.abrirNoAplicativo}
          </a>
          <p className="text-xs text-slate-600">{doisFatores.segredoNovo}</p>
          <p className="font-medium text-slate-900">{doisFatores.passo2}</p>
          <FormularioDoCodigo aoPassar={aoPassar} />
        </>
      ) : (
        <Botao disabled={gerando} icone={gerando && <Girando />} onClick={gerar}>
          {doisFatores.gerar}
        </Botao>
      )}
    </Portao>
  )
}

export const PedirOCodigo = ({ aoPassar }: Props) => (
  <Portao titulo={doisFatores.tituloCodigo}>
    <p>{doisFatores.codigoAjuda}</p>
    <FormularioDoCodigo aoPassar={aoPassar} />
    <p className="text-xs text-slate-600">{doisFatores.perdeuAparelho}</p>
  </Portao>
)
