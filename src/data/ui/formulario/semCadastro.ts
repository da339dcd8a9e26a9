/** O `semOpcoes` das listas que vêm de um cadastro: no primeiro dia, ele ainda está vazio. */
export const SEM_CADASTRO = {
  carro: 'Nenhum carro ainda: cadastre o primeiro em Controle de Frota.',
  casa: 'Nenhuma casa ainda: cadastre a primeira em Casas.',
  cliente: 'Nenhum cliente ainda: cadastre o primeiro em Clientes.',
  contrato: 'Nenhum contrato ainda: cadastre o primeiro em Contratos.',
  empresa: 'Nenhuma empresa ainda: cadastre a primeira em Empresas do Grupo.',
  posto: 'Nenhum posto ainda: cadastre o primeiro em Postos de Serviço.',
}
