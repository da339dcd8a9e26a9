/*
 * Lets an attendant pick a WhatsApp template, fill in its numbered variables and see the resulting
 * text before sending it. The templates are read from the server for the current organisation; the
 * choice is kept as an id and looked up in the current list on each render, while the typed values
 * sit in an array indexed by variable. On confirmation the values are checked, and the checked
 * params go to the parent through aoEnviar, which does the actual sending.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { modelosDoWhatsApp } from '../chamadas'
import {
  conferirVariaveis,
  type ModeloDeMensagem,
  modelosParaEnvio,
  preencherModelo,
  rotuloDaCategoria,
} from '../modelos'
import { TextoDoWhatsApp } from '../TextoDoWhatsApp'
import type { ModeloEscolhido } from './useEnvioNaConversa'

interface Props {
  nome: string
  aoEnviar: (modelo: ModeloEscolhido) => Promise<unknown>
  aoFechar: () => void
}

/**
 * Name and language together identify a template, so two entries that share a name but differ in
 * language stay distinct: "aviso" in "pt_BR" becomes "aviso/pt_BR".
 */
const idDoModelo = ({ nome, idioma }: ModeloDeMensagem) => `${nome}/${idioma}`

/** Fora das 24 horas, só um texto aprovado de antemão chega ao contato. */
export function JanelaDoModelo({ nome, aoEnviar, aoFechar }: Props) {
  const { orgId } = useAuth()
  // Part of the reading key: trying again after an error turns "alfa/0" into "alfa/1", and the new
  // key is what asks for a fresh read.
  const [vez, setVez] = useState(0)
  const { atual } = useLeitura(`${orgId}/${vez}`, async () =>
    modelosParaEnvio((await modelosDoWhatsApp({ orgId, acao: 'listar' })).modelos),
  )
  const [escolhidoId, setEscolhidoId] = useState('')
  const [valores, setValores] = useState<string[]>([])
  const modelos = atual?.valor ?? []
  // Undefined until something is chosen; the variable fields and the preview stay hidden, and
  // enviar refuses.
  const escolhido = modelos.find(modelo => idDoModelo(modelo) === escolhidoId)

  async function enviar() {
    // The non-null assertions below rely on this refusal interrupting the function when there is
    // no choice.
    recusarSe(!escolhido && 'Escolha o modelo.')
    const conferidas = conferirVariaveis(escolhido!, valores)
    recusarSe(!conferidas.ok && conferidas.motivo)
    // Awaited so that a failed send rejects here and the success phrase is not returned.
    await aoEnviar({ nome: escolhido!.nome, idioma: escolhido!.idioma, params: conferidas.params })
    return 'Modelo enviado.'
  }

  // Variables are stored from index 0 but labelled from 1, so valores[0] fills {{1}}. Typing the
  // second one first leaves slot 0 unset, which the field shows as empty text.
  return (
    <JanelaDeAcao
      title={`Enviar modelo — ${nome}`}
      principal={{ rotulo: 'Enviar modelo', oQueSeFazia: 'enviar', fazer: enviar }}
      aoFechar={aoFechar}
    >
      {!atual && <Esqueleto />}
      {atual?.erro && (
        <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'ler os modelos')} aoTentar={() => setVez(vez + 1)} />
      )}
      {atual?.valor && !modelos.length && (
        <Vazio titulo="Nenhum modelo aprovado" dica="O administrador os cria na tela Conexão do WhatsApp." />
      )}
      {modelos.length > 0 && (
        <CampoForm label="Modelo" required>
          <Selecao
            value={escolhidoId}
            vazio="Escolha o modelo"
            opcoes={modelos.map(modelo => ({
              id: idDoModelo(modelo),
              nome: `${modelo.nome} (${rotuloDaCategoria(modelo.categoria)}, ${modelo.idioma})`,
            }))}
            aoEscolher={id => {
              setEscolhidoId(id)
              // Values belong to positions, not names: without this, what was typed for {{1}} of
              // one template would reappear in {{1}} of the next.
              setValores([])
            }}
          />
        </CampoForm>
      )}
      {escolhido && (
        <>
          {Array.from({ length: escolhido.variaveis }, (_, i) => (
            <CampoForm key={i} label={`Variável {{${i + 1}}}`} required>
              <CampoTexto
                value={valores[i] ?? ''}
                maxLength={1_024}
                aoMudar={valor => setValores(atuais => Object.assign([...atuais], { [i]: valor }))}
              />
            </CampoForm>
          ))}
          <div>
            <p className="mb-1 text-xs font-medium text-slate-600">Como o contato vai ler</p>
            <TextoDoWhatsApp>
              {[
                escolhido.cabecalho && `*${escolhido.cabecalho}*`,
                preencherModelo(escolhido.corpo, valores),
                escolhido.rodape,
              ]
                .filter(Boolean)
                .join('\n\n')}
            </TextoDoWhatsApp>
          </div>
        </>
      )}
    </JanelaDeAcao>
  )
}
