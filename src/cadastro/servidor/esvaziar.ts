import { type Dados, ehMapa, type Valor } from '@nuvem/comum/valores'
import { trocarId } from './rastro'

/** Sem os dados desta pessoa no registro; os de quem aparece ao lado dela, noutros itens de uma lista, ficam. */
export function esvaziar(registro: Dados, campos: readonly string[], pessoaId: string): Dados {
  const registroDela = registro.funcionarioId === pessoaId
  const falaDela = (valor: Valor) => trocarId(valor, pessoaId, '') !== valor
  // Todos os campos de uma vez: sem o id da pessoa, já não se saberia de quem é o item.
  const semCampos = (dados: Dados, caminhos: readonly string[][], seNaoDizDeQuem: boolean): Dados => {
    const ehDela = dados.funcionarioId ? dados.funcionarioId === pessoaId : seNaoDizDeQuem
    return Object.fromEntries(
      Object.entries(dados).flatMap(([campo, valor]) => {
        const dentro = caminhos.flatMap(([primeiro, ...resto]) => (primeiro === campo ? [resto] : []))
        if (!dentro.length) return [[campo, valor]]
        if (dentro.some(resto => !resto.length)) return ehDela ? [] : [[campo, valor]]
        const porDentro = (parte: Valor, dela: boolean) =>
          ehMapa(parte) ? semCampos(parte as Dados, dentro, dela) : parte
        return [
          [
            campo,
            Array.isArray(valor)
              ? valor.map(item => porDentro(item, registroDela || falaDela(item)))
              : porDentro(valor, ehDela),
          ],
        ]
      }),
    )
  }
  return semCampos(
    registro,
    campos.map(campo => campo.split('.')),
    true,
  )
}
