import { limitar } from '@nuvem/cliente/banco'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { cadastraNaTela, leituraDe } from '@/sessao/permissoes/ator'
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
  /** A tela em que se cadastra. */
  tela: string
  nenhum: string
  /** O que lá faz quem pode. */
  onde: string
  nadaServe?: string
}

/**
 * Uma lista sem nada pode estar por ler, ter só o que não serve, ou ser de quem vê só uma parte: que o cadastro está vazio
 * só se diz a quem o leu todo.
 */
function SemCadastro({ colecao, tela, nenhum, onde, nadaServe = 'Não há aqui nada que você possa escolher.' }: Props) {
  const { ator } = useAuth()
  const { data, carregando, erro, semAcesso } = useCollection(colecao, limitar(1))
  if (erro) return mensagemDeErro(erro, 'ler o que há para escolher')
  if (carregando) return 'Lendo o que há para escolher…'
  if (semAcesso) return semAcesso
  const veTudo = ator !== null && leituraDe(colecao).linhas(ator).length === 0
  if (!veTudo || data.length) return nadaServe
  return `${nenhum} ainda${cadastraNaTela(ator, tela) ? `: ${onde}` : ''}.`
}

/** O `semOpcoes` das listas que vêm de um cadastro: no primeiro dia, ele ainda está vazio. */
export const SEM_CADASTRO = {
  carro: (
    <SemCadastro
      colecao="veiculos"
      tela="frota"
      nenhum="Nenhum carro"
      onde="cadastre o primeiro em Controle de Frota"
    />
  ),
  casa: (
    <SemCadastro
      colecao="eventos_locais"
      tela="eventos-locais"
      nenhum="Nenhuma casa"
      onde="cadastre a primeira em Casas"
    />
  ),
  cliente: (
    <SemCadastro colecao="clientes" tela="clientes" nenhum="Nenhum cliente" onde="cadastre o primeiro em Clientes" />
  ),
  colaborador: (
    <SemCadastro
      colecao="funcionarios_quadro"
      tela="funcionarios"
      nenhum="Nenhum colaborador"
      onde="cadastre o primeiro em Colaboradores"
      nadaServe="Ninguém para escolher."
    />
  ),
  conta: (
    <SemCadastro
      colecao="contas_financeiras"
      tela="contas-bancarias"
      nenhum="Nenhuma conta"
      onde="cadastre a primeira em Contas & Saldos"
    />
  ),
  contrato: (
    <SemCadastro
      colecao="contratos"
      tela="contratos"
      nenhum="Nenhum contrato"
      onde="cadastre o primeiro em Contratos"
    />
  ),
  empresa: (
    <SemCadastro
      colecao="empresas"
      tela="empresas"
      nenhum="Nenhuma empresa"
      onde="cadastre a primeira em Empresas do Grupo"
    />
  ),
  grupo: (
    <SemCadastro
      colecao="grupos"
      tela="usuarios"
      nenhum="Nenhum grupo"
      onde="crie o primeiro em Usuários & Permissões"
    />
  ),
  posto: (
    <SemCadastro colecao="postos" tela="postos" nenhum="Nenhum posto" onde="cadastre o primeiro em Postos de Serviço" />
  ),
}
