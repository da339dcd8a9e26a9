/*
 * Shows a card for picking an employee whose contact details come from their own record. The staff
 * board and the escalas collection feed opcoesDeFichas, which gives the options and the hidden
 * freelancers. Picking an id triggers a separate read of that single record, and only then does
 * aoEscolher receive a person built for the available channels. Refusals and read errors stay in
 * the field's warning, so another pick can follow.
 */
import { useMemo, useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import type { Funcionario } from '@/cadastro/tipos'
import { avisoDeFreelancersOcultos } from '@/cadastro/vinculo'
import { hoje } from '@/data/calendario/fuso'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { opcoesDeFichas } from '../envelope/pedido'
import type { PessoaDoEnvio } from '../tipos'
import { type Capacidades, pessoaDoFuncionario } from './pessoaDoEnvio'

const NAO_ACHEI = 'Não achei a ficha desta pessoa — recarregue a página.'

interface Props {
  /**
   * Passed on to pessoaDoFuncionario when the record arrives; it plays no part in which options
   * are listed.
   */
  canais: Capacidades
  titulo: string
  /** Os ids das fichas que já estão na lista. */
  jaNaLista: ReadonlySet<string>
  aoEscolher: (pessoa: PessoaDoEnvio) => void
  aoFechar: () => void
}

export function EscolhaDeColaborador({ canais, titulo, jaNaLista, aoEscolher, aoFechar }: Props) {
  const quadro = useQuadroDaEquipe()
  const escalas = useCollection('escalas')
  const [aviso, setAviso] = useState('')
  // hoje() is evaluated only when the board or escalas change, so a render on its own does not
  // rebuild the options.
  const { opcoes, freelancersEscondidos } = useMemo(
    () => opcoesDeFichas(quadro.data, escalas.data, hoje()),
    [quadro.data, escalas.data],
  )

  /** Do quadro vêm os nomes; os contatos, só os da ficha de quem se escolheu. */
  async function escolher(id: string) {
    if (!id) return
    // Checked before the read, so a person already listed costs no request. Two picks made while a
    // read is pending can both pass here, which is why PassoDasPessoas checks again when it
    // includes the person.
    if (jaNaLista.has(id)) return setAviso('Esta pessoa já está na lista.')
    setAviso('')
    try {
      // The id is spread in last, so the one that was chosen wins over any id field inside the
      // record. An absent record gives the NAO_ACHEI warning instead of a person.
      const ficha = await lerDocumentoAtual('funcionarios', id)
      if (ficha) aoEscolher(pessoaDoFuncionario({ ...ficha, id } as Funcionario, canais))
      else setAviso(NAO_ACHEI)
    } catch (erro) {
      // Caught here because the list calls escolher with void: nobody awaits the promise, so a
      // rejection would otherwise go unhandled.
      setAviso(`Não consegui ler a ficha: ${mensagemDeErro(erro, 'ler a ficha')}`)
    }
  }

  const falha = quadro.erro
  const deFreelancers = avisoDeFreelancersOcultos(freelancersEscondidos)
  return (
    <CartaoDeLinha
      titulo={titulo}
      acoes={
        <Botao variante="fantasma" onClick={aoFechar}>
          Fechar
        </Botao>
      }
    >
      {falha ? (
        <Aviso papel="alert">{`Não consegui ler as fichas: ${mensagemDeErro(falha, 'ler os colaboradores')}`}</Aviso>
      ) : quadro.carregando || escalas.carregando ? (
        <p role="status" className="text-sm text-slate-600">
          Lendo as fichas…
        </p>
      ) : (
        <CampoForm label="Colaborador" error={aviso}>
          <SelecaoComBusca
            buscar
            value=""
            aoEscolher={id => void escolher(id)}
            vazio="— escolha pelo nome —"
            opcoes={opcoes}
          />
        </CampoForm>
      )}
      <NotaDoFormulario>
        O e-mail, o celular e o CPF vêm da ficha e não se editam aqui — o código de confirmação vai para o contato da
        ficha.
        {deFreelancers &&
          ` ${deFreelancers} Para mandar um contrato de prestação a um freelancer, use “Pessoa de fora”.`}
      </NotaDoFormulario>
    </CartaoDeLinha>
  )
}
