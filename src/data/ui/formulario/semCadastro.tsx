import { limitar } from '@nuvem/cliente/banco'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { leituraDe } from '@/sessao/permissoes/ator'
import { useCollection } from '../../leituras/ganchos'

interface Props {
  colecao:
    | 'clientes'
    | 'contas_financeiras'
    | 'contratos'
    | 'empresas'
    | 'eventos_locais'
    | 'funcionarios_quadro'
    | 'grupos'
    | 'postos'
    | 'veiculos'
  /** Onde se cadastra o primeiro. */
  vazio: string
  nadaServe?: string
}

/**
 * Uma lista sem nada pode estar por ler, ter só o que não serve, ou ser de quem vê só uma parte: que o cadastro está vazio
 * só se diz a quem o leu todo.
 */
function SemCadastro({ colecao, vazio, nadaServe = 'Não há aqui nada que você possa escolher.' }: Props) {
  const { ator } = useAuth()
  const { data, carregando, erro, semAcesso } = useCollection(colecao, limitar(1))
  if (erro) return mensagemDeErro(erro, 'ler o que há para escolher')
  if (carregando) return 'Lendo o que há para escolher…'
  if (semAcesso) return semAcesso
  const veTudo = ator !== null && leituraDe(colecao).linhas(ator).length === 0
  return veTudo && !data.length ? vazio : nadaServe
}

/** O `semOpcoes` das listas que vêm de um cadastro: no primeiro dia, ele ainda está vazio. */
export const SEM_CADASTRO = {
  carro: <SemCadastro colecao="veiculos" vazio="Nenhum carro ainda: cadastre o primeiro em Controle de Frota." />,
  casa: <SemCadastro colecao="eventos_locais" vazio="Nenhuma casa ainda: cadastre a primeira em Casas." />,
  cliente: <SemCadastro colecao="clientes" vazio="Nenhum cliente ainda: cadastre o primeiro em Clientes." />,
  colaborador: (
    <SemCadastro
      colecao="funcionarios_quadro"
      vazio="Nenhum colaborador ainda: cadastre o primeiro em Colaboradores."
      nadaServe="Ninguém para escolher."
    />
  ),
  conta: (
    <SemCadastro colecao="contas_financeiras" vazio="Nenhuma conta ainda: cadastre a primeira em Contas & Saldos." />
  ),
  contrato: <SemCadastro colecao="contratos" vazio="Nenhum contrato ainda: cadastre o primeiro em Contratos." />,
  empresa: <SemCadastro colecao="empresas" vazio="Nenhuma empresa ainda: cadastre a primeira em Empresas do Grupo." />,
  grupo: <SemCadastro colecao="grupos" vazio="Nenhum grupo ainda: crie o primeiro em Usuários & Permissões." />,
  posto: <SemCadastro colecao="postos" vazio="Nenhum posto ainda: cadastre o primeiro em Postos de Serviço." />,
}
