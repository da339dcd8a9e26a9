import { limitar } from '@nuvem/cliente/banco'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { leituraDe } from '@/sessao/permissoes/ator'
import { useCollection } from '../../leituras/ganchos'

interface Props {
  colecao: 'clientes' | 'contratos' | 'empresas' | 'eventos_locais' | 'postos' | 'veiculos'
  /** Onde se cadastra o primeiro. */
  vazio: string
}

/**
 * Uma lista sem nada pode estar por ler, ter só o que não serve, ou ser de quem vê só uma parte: que o cadastro está vazio
 * só se diz a quem o leu todo.
 */
function SemCadastro({ colecao, vazio }: Props) {
  const { ator } = useAuth()
  const { data, carregando, erro, semAcesso } = useCollection(colecao, limitar(1))
  if (erro) return mensagemDeErro(erro, 'ler o que há para escolher')
  if (carregando) return 'Lendo o que há para escolher…'
  if (semAcesso) return semAcesso
  const veTudo = ator !== null && leituraDe(colecao).linhas(ator).length === 0
  return veTudo && !data.length ? vazio : 'Não há aqui nada que você possa escolher.'
}

/** O `semOpcoes` das listas que vêm de um cadastro: no primeiro dia, ele ainda está vazio. */
export const SEM_CADASTRO = {
  carro: <SemCadastro colecao="veiculos" vazio="Nenhum carro ainda: cadastre o primeiro em Controle de Frota." />,
  casa: <SemCadastro colecao="eventos_locais" vazio="Nenhuma casa ainda: cadastre a primeira em Casas." />,
  cliente: <SemCadastro colecao="clientes" vazio="Nenhum cliente ainda: cadastre o primeiro em Clientes." />,
  contrato: <SemCadastro colecao="contratos" vazio="Nenhum contrato ainda: cadastre o primeiro em Contratos." />,
  empresa: <SemCadastro colecao="empresas" vazio="Nenhuma empresa ainda: cadastre a primeira em Empresas do Grupo." />,
  posto: <SemCadastro colecao="postos" vazio="Nenhum posto ainda: cadastre o primeiro em Postos de Serviço." />,
}
