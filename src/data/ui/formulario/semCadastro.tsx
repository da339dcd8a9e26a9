import { limitar } from '@nuvem/cliente/banco'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useCollection } from '../../leituras/ganchos'

interface Props {
  colecao: 'clientes' | 'contratos' | 'empresas' | 'eventos_locais' | 'postos' | 'veiculos'
  /** Onde se cadastra o primeiro. */
  vazio: string
}

/** Uma lista sem nada pode estar por ler, ou ter só o que não serve: só do cadastro vazio se diz que está vazio. */
function SemCadastro({ colecao, vazio }: Props) {
  const { data, loading, error, semAcesso } = useCollection(colecao, limitar(1))
  if (error) return mensagemDeErro(error, 'ler o que há para escolher')
  if (loading) return 'Lendo o que há para escolher…'
  return semAcesso ?? (data.length ? 'Nada do que há serve aqui.' : vazio)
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
