/*
 * Asks for the registration data still missing from the client and the contract, and saves each
 * answer as soon as it is picked. oQueFalta builds the questions, each with its own options and
 * its own write, and the component only draws them. The answer isn't kept here: a question goes
 * away when the props arrive with the field filled.
 */
import { rotulosDoTomador } from '@/cadastro/clientes/tomador'
import type { Cliente } from '@/cadastro/tipos'
import { updateItem } from '@/data/gravacao/itens'
import { compararTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { ServicosFiscais } from '../../fiscal/tipos'
import type { Contrato } from '../../tipos'

interface Props {
  /**
   * Null or undefined skips the questions about the client; the same goes for contrato.
   */
  cliente?: Cliente | null
  contrato?: Contrato | null
  config: Pick<ServicosFiscais, 'servicos'> | null
}

/**
 * A condition that isn't met leaves a falsy entry in the array, which the last filter removes.
 */
function oQueFalta({ cliente, contrato, config }: Props) {
  return [
    cliente &&
      !cliente.tipoTomador && {
        rotulo: 'Quem é o cliente (retenção)',
        opcoes: rotulosDoTomador,
        gravar: (tipoTomador: string) => updateItem('clientes', cliente.id, { tipoTomador }),
      },
    cliente &&
      typeof cliente.optanteSimples !== 'boolean' && {
        rotulo: 'Cliente é do Simples Nacional?',
        opcoes: { sim: 'Sim', nao: 'Não' },
        // Stored as a boolean: 'sim' gives true and 'nao' gives false. The test above checks the
        // type and not the truth of the value, so a client who answered no isn't asked again.
        gravar: (resposta: string) => updateItem('clientes', cliente.id, { optanteSimples: resposta === 'sim' }),
      },
    contrato &&
      !contrato.fiscal?.servicoId && {
        rotulo: 'Serviço fiscal do contrato (nota)',
        opcoes: (config?.servicos ?? [])
          .filter(({ ativo }) => ativo !== false)
          .sort((a, b) => compararTexto(a.nome, b.nome)),
        // Names the single field inside fiscal instead of sending a new fiscal object. The options
        // leave out only services with ativo equal to false, so one without the field is offered;
        // the filter makes a new array, so sorting doesn't reorder config.
        gravar: (servicoId: string) => updateItem('contratos', contrato.id, { 'fiscal.servicoId': servicoId }),
      },
  ].filter(pergunta => !!pergunta)
}

export function CompletarCadastro(props: Props) {
  const { gravar: gravarComAviso } = useGravacao({ frase: mensagemDeErroDaFatura })
  const perguntas = oQueFalta(props)
  if (!perguntas.length) return null
  // Replaces whatever the write resolves to with the success message. The empty option "Escolha"
  // never gets here, since the caller tests valor first.
  const responder = (pergunta: string, gravacao: () => Promise<unknown>) =>
    gravarComAviso(() => gravacao().then(() => 'Cadastro atualizado.'), 'gravar o cadastro', pergunta)
  return (
    <details data-sem-aviso className="text-sm">
      <summary className="w-fit cursor-pointer py-1 font-medium text-marca-700">
        Completar o cadastro (não impede a emissão)
      </summary>
      <GradeDoFormulario className="mt-2">
        {perguntas.map(({ rotulo, opcoes, gravar }) => (
          <CampoForm key={rotulo} label={rotulo}>
            <Selecao
              value=""
              aoEscolher={valor => valor && responder(rotulo, () => gravar(valor))}
              vazio="Escolha"
              opcoes={opcoes}
            />
          </CampoForm>
        ))}
      </GradeDoFormulario>
    </details>
  )
}
