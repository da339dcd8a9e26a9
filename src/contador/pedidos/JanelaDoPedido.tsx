/*
 * Collects one adjustment request for the accountant and sends it through solicitarAjuste. The
 * typed fields sit in one state object; each render derives from it the request to send, the first
 * validation error and a CPF warning, so nothing has to be kept in step by hand. The same derived
 * request is both validated and sent. Once sending succeeds, the form gives way to a confirmation.
 */
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { PropsDoPedido } from '@/shell/inicio/salas'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { solicitarAjuste } from './chamadas'
import {
  chavesDoAlcance,
  cpfNoTexto,
  MAXIMO_DO_TEXTO,
  MAXIMO_DO_VALOR,
  rotuloDoQueSePede,
  validarPedidoDeAjuste,
} from './pedidoDeAjuste'

const TITULO = 'Solicitar ajuste ao contador'

export function JanelaDoPedido({ alcance, tela, aoFechar }: PropsDoPedido) {
  const { orgId } = useAuth()
  const { data, carregando, erro: falha } = useCollection('empresas')
  // Only an explicit false hides a company; one with no ativo field is still offered.
  const empresas = data.filter(({ ativo }) => ativo !== false)
  const [campos, setCampos] = useState({ empresaId: '', chave: '', valorSugerido: '', motivo: '' })
  const [enviado, setEnviado] = useState(false)
  const { indo, erro, rodar } = useAcaoDaCentral()
  // Filled only when exactly one company is left: its id is then used and the picker stays hidden.
  // With none, or with two or more, it is empty and the picker appears once loading ends without
  // error.
  const unica = empresas.length === 1 ? empresas[0]!.id : ''
  // The spread comes first so that empresaId can override the blank one in campos.
  const pedido = { ...campos, tela, empresaId: campos.empresaId || unica }
  const conferido = validarPedidoDeAjuste(pedido, rotuloDoQueSePede)
  const falta = conferido.ok ? undefined : conferido.erro
  // Checked apart from conferido, which reports just its first error and tests for a CPF last;
  // this way the warning shows even while other fields are blank.
  const cpf = cpfNoTexto(campos.motivo, campos.valorSugerido)
  const ligar = (nome: keyof typeof campos) => ({
    value: campos[nome],
    onChange: ({ target }: { target: { value: string } }) => setCampos({ ...campos, [nome]: target.value }),
  })
  // rodar yields whether the call worked, so a failure leaves the form and its text on screen for
  // another try.
  const enviar = async () =>
    setEnviado(await rodar('enviar', () => solicitarAjuste({ orgId, ...pedido }), 'enviar o pedido'))

  // The key differs from the form's unkeyed Janela, so React mounts a new window instead of
  // reusing the old one.
  if (enviado)
    return (
      <Janela key="enviado" open title={TITULO} aoFechar={aoFechar} footer={<Botao onClick={aoFechar}>Fechar</Botao>}>
        <AvisoDaCentral tom="ok">Pedido enviado. A resposta do contador aparece em “Meus pedidos”.</AvisoDaCentral>
      </Janela>
    )
  const rodape = (
    <>
      <BotaoCancelar onClick={aoFechar} />
      <BotaoDaCentral ocupado={indo === 'enviar'} disabled={!!falta} title={falta} onClick={enviar}>
        Enviar ao contador
      </BotaoDaCentral>
    </>
  )
  return (
    <Janela open title={TITULO} aoFechar={aoFechar} footer={rodape}>
      <div className="flex flex-col gap-3 text-sm text-slate-600">
        <p>Quem cuida destes valores é o contador. Diga o que deveria mudar: o valor só muda quando ele publicar.</p>
        <AvisoDaCentral tom="erro">{falha && mensagemDeErro(falha, 'ler as empresas')}</AvisoDaCentral>
        {!unica && !carregando && !falha && (
          <CampoForm label="Empresa (CNPJ)" required>
            <Selecao
              {...ligar('empresaId')}
              vazio="— escolha —"
              opcoes={empresas.map(({ id, nomeFantasia, nome }) => ({ id, nome: nomeFantasia || nome || id }))}
            />
          </CampoForm>
        )}
        <CampoForm label="Qual informação" required>
          <Selecao
            {...ligar('chave')}
            vazio="— escolha —"
            opcoes={chavesDoAlcance(alcance).map(({ chave, rotulo }) => ({ id: chave, nome: rotulo }))}
          />
        </CampoForm>
        <CampoForm
          label="Qual valor você acha que deveria ser"
          required
          hint='Se não souber, escreva "não sei — conferir".'
        >
          <CampoTexto maxLength={MAXIMO_DO_VALOR} {...ligar('valorSugerido')} />
        </CampoForm>
        <CampoForm
          label="Por quê (o contador vai ler)"
          required
          hint="Sem CPF nem dado de pessoa — o pedido vai para o escritório de contabilidade."
        >
          <CaixaDeTexto maxLength={MAXIMO_DO_TEXTO} {...ligar('motivo')} />
        </CampoForm>
        {cpf ? <AvisoDaCentral tom="erro">{cpf}</AvisoDaCentral> : falta && <p role="status">Falta: {falta}</p>}
        <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      </div>
    </Janela>
  )
}
