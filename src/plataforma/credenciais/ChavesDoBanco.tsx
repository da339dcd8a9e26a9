/*
 * Shows whether the bank aggregator has its keys, switches its test mode and sends new keys. The
 * state comes from a reading keyed by `vez`, and both actions run through `fazer`, which raises
 * that number at the end so that the card reads the server again. The keys live in local state
 * only until they are sent; the server's answer about them is shown as a toast and is not kept.
 */
import { useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { SeloDoEstado } from '../situacao/SeloDoEstado'
import { AVISO_SEM_AGREGADOR, linhaDosBancos, textoDasChaves } from './bancos'
import { guardarChavesDoBanco, mudarModoDeTeste, situacaoDosBancos } from './chamadas'

/**
 * The fallback phrase covers both a null error and one whose message is empty.
 */
const fraseDo = (erro: unknown, senao: string) => (erro as Error | null)?.message || senao

/** As chaves do agregador que traz os extratos de todos os clientes. */
export function ChavesDoBanco() {
  const notify = useToast()
  // Serves as the reading's key: going from 0 to 1 asks the server again.
  const [vez, setVez] = useState(0)
  const [chaves, setChaves] = useState({ clientId: '', clientSecret: '' })
  const [ocupado, setOcupado] = useState(false)
  const { atual, ultimoValor } = useLeitura(String(vez), () => situacaoDosBancos({}))

  // Runs one request at a time as far as the controls allow, since they are disabled while
  // `ocupado` is true. The request announces its own success; a failure ends here as a toast,
  // which is why callers need not handle a rejection.
  async function fazer(pedido: () => Promise<void>, senao: string) {
    setOcupado(true)
    try {
      await pedido()
    } catch (erro) {
      notify(fraseDo(erro, senao), 'error')
    } finally {
      setOcupado(false)
      // Runs after a failure too, because the server may have changed something before failing.
      // The updater form avoids using a `vez` captured before the wait.
      setVez(antes => antes + 1)
    }
  }

  const mudarTeste = (ligado: boolean) =>
    fazer(async () => {
      await mudarModoDeTeste({ ligado })
      notify(
        ligado
          ? 'Modo de teste ligado — a conexão vai oferecer os bancos de mentira.'
          : 'Modo de teste desligado — agora vale banco de verdade.',
      )
    }, 'Não consegui mudar o modo de teste.')

  function guardar() {
    const clientId = chaves.clientId.trim()
    const clientSecret = chaves.clientSecret.trim()
    // Keys made only of spaces count as missing. Returning here leaves the fields as typed.
    if (!clientId || !clientSecret) return notify('Preencha as duas chaves antes de salvar.', 'error')
    // The secret leaves the screen before the request, which uses the trimmed local copies. After
    // a failure both keys must be typed again.
    setChaves({ clientId: '', clientSecret: '' })
    void fazer(async () => {
      const resposta = await guardarChavesDoBanco({ clientId, clientSecret })
      // A resolved call is not yet a success: keys the provider did not accept are announced in
      // the error tone.
      notify(textoDasChaves(resposta), resposta.testada ? 'success' : 'error')
    }, 'Não consegui guardar as chaves.')
  }

  // This replaces the whole card, but the typed keys survive it because their state belongs to
  // this component.
  if (atual?.erro)
    return (
      <ErroComTentar
        mensagem={mensagemDeErro(atual.erro, 'ler a situação da conexão com bancos')}
        aoTentar={() => setVez(vez + 1)}
      />
    )
  if (!ultimoValor) return <Esqueleto linhas={2} altura="h-12" />
  const { estado, texto } = linhaDosBancos(ultimoValor)
  return (
    <Cartao>
      <CartaoTitulo>Agregador de Open Finance</CartaoTitulo>
      <SeloDoEstado estado={estado}>{texto}</SeloDoEstado>
      {ultimoValor.configurado && (
        <LinhaDeMarcar checked={ultimoValor.modoDeTeste} disabled={ocupado} aoMudar={mudarTeste}>
          Modo de teste (bancos de mentira)
        </LinhaDeMarcar>
      )}
      <form
        className="mt-3 flex flex-col items-start gap-3"
        onSubmit={gesto => {
          gesto.preventDefault()
          guardar()
        }}
      >
        <GradeDoFormulario className="w-full">
          <CampoForm label="Client ID">
            <CampoTexto
              autoComplete="off"
              value={chaves.clientId}
              aoMudar={clientId => setChaves({ ...chaves, clientId })}
            />
          </CampoForm>
          <CampoForm label="Client secret">
            <CampoTexto
              type="password"
              autoComplete="new-password"
              value={chaves.clientSecret}
              aoMudar={clientSecret => setChaves({ ...chaves, clientSecret })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <Botao type="submit" disabled={ocupado}>
          {ocupado ? 'Guardando…' : 'Guardar as chaves'}
        </Botao>
      </form>
      <NotaDoFormulario className="mt-3">
        {ultimoValor.configurado ? 'Guardadas, as chaves não voltam a aparecer.' : AVISO_SEM_AGREGADOR}
      </NotaDoFormulario>
    </Cartao>
  )
}
