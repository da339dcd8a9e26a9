import { type Dados, ehMapa, type Valor } from '@nuvem/comum/valores'
import { trocarId } from './rastro'

/** Sem os dados desta pessoa no registro; os de quem aparece ao lado dela, noutros itens de uma lista, ficam. */
export function esvaziar(registro: Dados, campos: readonly string[], pessoaId: string): Dados {
  const falaDela = (valor: Valor) => trocarId(valor, pessoaId, '') !== valor
  // Todos os campos de uma vez: sem o id da pessoa, já não se saberia de quem é o item.
  const semCampos = (dados: Dados, caminhos: readonly string[][], ehDela: boolean): Dados =>
    Object.fromEntries(
      Object.entries(dados).flatMap(([campo, valor]) => {
        const dentro = caminhos.flatMap(([primeiro, ...resto]) => (primeiro === campo ? [resto] : []))
        if (dentro.some(resto => !resto.length)) return ehDela ? [] : [[campo, valor]]
        const porDentro = (parte: Valor, eDela: boolean) =>
          dentro.length && ehMapa(parte) ? semCampos(parte as Dados, dentro, eDela) : parte
        return [
          [campo, Array.isArray(valor) ? valor.map(item => porDentro(item, falaDela(item))) : porDentro(valor, ehDela)],
        ]
      }),
    )
  const caminhos = campos.map(campo => campo.split('.'))
  return semCampos(registro, caminhos, !registro.funcionarioId || registro.funcionarioId === pessoaId)
}
