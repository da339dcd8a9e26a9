/*
 * Draws the window in which a request made in person is registered in someone's name. The chosen
 * type decides which questions appear, and the answers gather in one record keyed by question.
 * Before anything is sent, that record goes through validarDadosDoPedido with today's date. The
 * material is written by hand here, so the question list drops the picker and an error about it
 * moves to the written line. After a successful save the new id goes out through aoRegistrar, and
 * closing the window is left to the caller.
 */
import { useMemo, useState } from 'react'
import { useFichasDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { useEmpresa } from '@/sessao/empresa'
import { podeTerPortal } from '../../acessos/podeTerPortal'
import { MAXIMO_DA_LINHA, MAXIMO_DO_TEXTO_DO_PEDIDO, validarDadosDoPedido } from '../dadosDoPedido'
import { ehTipoDePedido, nomeDoTipo, PEDIDOS_POR_TIPO } from '../especies'
import { type CampoDoPedido, TIPOS_DE_PEDIDO } from '../tipos'
import { chamarPortalPedidoDecidir } from './chamarPortalPedidoDecidir'

/**
 * conferencia_material is filtered out, so that type can't be chosen at the counter.
 */
const OPCOES_DE_TIPO = TIPOS_DE_PEDIDO.filter(tipo => tipo !== 'conferencia_material').map(id => ({
  id,
  nome: nomeDoTipo(id),
}))

/** No balcão o material se diz por escrito: a lista do que está com a pessoa só ela a vê. */
export const perguntasDoBalcao = (tipo: string): CampoDoPedido[] =>
  ehTipoDePedido(tipo)
    ? PEDIDOS_POR_TIPO[tipo].campos
        .filter(campo => campo.tipo !== 'material')
        .map(campo => (campo.chave === 'item' ? { ...campo, rotulo: 'Qual material', obrigatorio: true } : campo))
    : []

/** Pelo campo da tela: quem falta com o material não tem a lista, só a linha em que o escreve. */
export function errosDoBalcao(tipo: string, dados: Readonly<Record<string, string>>, hoje: string) {
  // Without a valid type there is nothing to check and the result is empty. An empty result
  // therefore doesn't mean the request can be sent, which is why registrar tests the type again.
  if (!ehTipoDePedido(tipo)) return {}
  const conferido = validarDadosDoPedido(tipo, dados, hoje)
  if (conferido.ok) return {}
  // Validation names one failing field at a time, so this object has a single key. A failure on
  // material has no field on this screen; left under its own key, the message would show nowhere.
  return { [conferido.campo === 'material' ? 'item' : conferido.campo]: conferido.erro }
}

interface PropsDaPergunta {
  campo: CampoDoPedido
  valor: string
  mudar: (valor: string) => void
  /**
   * Accepts false and null, so the result of a "condition && message" check can be passed straight
   * in.
   */
  erro?: string | false | null
}

/**
 * Draws one question: campo.tipo picks the control, and a kind without a branch of its own gets
 * the one-line input. Value and error come from the window, so nothing is kept here.
 */
function Pergunta({ campo, valor, mudar, erro }: PropsDaPergunta) {
  const { tipo, rotulo, ajuda, obrigatorio, opcoes = [] } = campo
  // Caps the day field, and its first seven characters cap the month: "2026-06-30" gives
  // "2026-06".
  const hoje = diaDeHoje()
  const controle =
    tipo === 'texto' ? (
      <CaixaDeTexto rows={3} maxLength={MAXIMO_DO_TEXTO_DO_PEDIDO} value={valor} aoMudar={mudar} />
    ) : tipo === 'opcao' ? (
      <Selecao value={valor} vazio="Escolha" opcoes={opcoes} aoEscolher={mudar} />
    ) : tipo === 'dia' ? (
      <CampoData value={valor} max={hoje} aoMudar={mudar} />
    ) : tipo === 'mes' ? (
      <CampoMes valor={valor} ate={hoje.slice(0, 7)} vazio="Escolha" aoMudar={mudar} />
    ) : (
      <CampoTexto maxLength={MAXIMO_DA_LINHA} value={valor} aoMudar={mudar} />
    )
  return (
    <CampoForm
      label={rotulo}
      required={obrigatorio}
      hint={ajuda}
      error={erro}
      className={tipo === 'texto' ? CAMPO_INTEIRO : undefined}
    >
      {controle}
    </CampoForm>
  )
}

interface Props {
  aoFechar: () => void
  /**
   * Called only after gravar reports success, with the id taken from the server's response.
   */
  aoRegistrar: (pedidoId: string) => void
}

export function RegistrarNoBalcao({ aoFechar, aoRegistrar }: Props) {
  const fichas = useFichasDaEquipe()
  const { pertenceEmpresa } = useEmpresa()
  // Uma para a janela toda: apertar duas vezes não registra dois pedidos.
  const [chave] = useState(() => crypto.randomUUID().replaceAll('-', ''))
  const [funcionarioId, setFuncionarioId] = useState('')
  const [tipo, setTipo] = useState('')
  // Holds answers by question key. A key is absent until its field first changes, so the drawing
  // falls back to an empty string.
  const [dados, setDados] = useState<Readonly<Record<string, string>>>({})
  const { gravar, gravando } = useGravacao()
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => errosDoBalcao(tipo, dados, diaDeHoje()))
  // A person is listed only if all three tests pass: may have the portal, is active, and belongs
  // to the company in view. The matricula joins the visible name, so a record with 123 ends in "·
  // mat. 123" and namesakes can be told apart.
  const pessoas = useMemo(
    () =>
      fichas.data
        .filter(ficha => podeTerPortal(ficha) && estaAtivaEm(ficha) && pertenceEmpresa(ficha.empresaId))
        .map(({ id, nome, matricula }) => ({ id, nome: matricula ? `${nome} · mat. ${matricula}` : nome })),
    [fichas.data, pertenceEmpresa],
  )

  async function registrar() {
    // The second test also narrows tipo from a plain string to a known type for the call below.
    if (cobrarErros() || !ehTipoDePedido(tipo)) return
    // gravar's result only says whether the save worked, so the id is carried out of the callback
    // in this variable.
    let id = ''
    const registrou = await gravar(async () => {
      const resposta = await chamarPortalPedidoDecidir({ acao: 'registrarNoBalcao', funcionarioId, tipo, dados, chave })
      if ('pedido' in resposta) id = resposta.pedido.id
      return 'Pedido registrado. A pessoa acompanha pelo portal.'
    }, 'registrar o pedido')
    if (registrou) aoRegistrar(id)
  }
  return (
    <Janela
      open
      size="lg"
      title="Registrar pedido feito no balcão"
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Registrar pedido',
        fazendo: 'Registrando…',
        gravando,
        disabled: !funcionarioId || !tipo,
        aoClicar: registrar,
      }}
    >
      <div className="flex flex-col gap-4">
        {fichas.ehOQuadro && (
          <Aviso>O seu acesso não mostra o CPF das fichas, e só quem tem CPF tem portal. Peça a um Admin.</Aviso>
        )}
        <GradeDoFormulario>
          <CampoForm label="Pessoa" required>
            <Selecao
              value={funcionarioId}
              vazio="Escolha a pessoa"
              semOpcoes={SEM_CADASTRO.colaborador}
              opcoes={pessoas}
              buscar
              ordenar
              aoEscolher={setFuncionarioId}
            />
          </CampoForm>
          <CampoForm label="Tipo de pedido" required>
            <Selecao
              value={tipo}
              vazio="Escolha o tipo"
              opcoes={OPCOES_DE_TIPO}
              aoEscolher={novo => {
                setTipo(novo)
                // Answers belong to the type they were given for; without this, a motivo typed for
                // one type would travel with the next one that asks for it. The key of each
                // Pergunta includes the type for the same reason, so controls are mounted anew.
                setDados({})
              }}
            />
          </CampoForm>
          {perguntasDoBalcao(tipo).map(campo => (
            <Pergunta
              key={`${tipo}${campo.chave}`}
              campo={campo}
              valor={dados[campo.chave] ?? ''}
              mudar={valor => setDados(antes => ({ ...antes, [campo.chave]: valor }))}
              erro={erros[campo.chave]}
            />
          ))}
        </GradeDoFormulario>
        {tipo === 'perda_do_celular' && (
          <Aviso>
            Ao registrar, o acesso da pessoa ao portal é bloqueado na hora. Para voltar, gere um link novo em Acesso dos
            colaboradores.
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
