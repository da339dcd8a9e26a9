import { APRENDIZ, categoriaDoTrabalhador, PRAZO_DETERMINADO } from '../admissao/categoria'

export function fraseDoEnquadramento(
  ficha: Parameters<typeof categoriaDoTrabalhador>[0],
  freelancerPelaLotacao = false,
): { vai: boolean; texto: string; aviso?: string } {
  const { vai, categoria, tpContr, motivo = '', aviso } = categoriaDoTrabalhador(ficha, freelancerPelaLotacao)
  const prazo = tpContr === PRAZO_DETERMINADO ? 'por prazo determinado' : 'por prazo indeterminado'
  const textos = {
    empregado: `Vai ao eSocial como empregado (admissão S-2200, categoria ${categoria}${categoria === APRENDIZ ? ' — aprendiz' : ''}, contrato ${prazo}).`,
    sem_vinculo:
      'Estagiário: vai ao eSocial como trabalhador sem vínculo (S-2300), que o sistema ainda não monta: o envio fica com o contador.',
    contribuinte_individual:
      'Prestador (freelancer): NÃO tem evento de cadastro no eSocial. Só a remuneração, como contribuinte individual, se o contador decidir declarar.',
    fora: motivo,
  }
  return { vai: vai === 'empregado', texto: textos[vai], aviso }
}
