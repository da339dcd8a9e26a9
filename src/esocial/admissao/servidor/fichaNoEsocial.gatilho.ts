import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { desdeQuandoMudou } from '@/data/passado/passado'

const VAO_AO_GOVERNO: readonly (keyof Funcionario)[] = [
  ...(['nome', 'cpf', 'dataNasc', 'estadoCivil', 'tel', 'celular', 'email', 'esocial'] as const),
  ...(['cep', 'logradouro', 'numero', 'complemento', 'bairro', 'uf'] as const),
  ...(['empresaId', 'matricula', 'admissao', 'vinculo', 'cargo', 'salarioCentavos', 'vigenciasContratuais'] as const),
  'enquadramentoSindical',
  ...(['experienciaDias', 'experienciaProrrogacaoDias'] as const),
]

const mudouASaida = (antes?: Funcionario | null, depois?: Funcionario | null) =>
  !!antes &&
  !!depois &&
  (['desligamentoEm', 'motivoDesligamento'] as const).some(campo => (antes[campo] || '') !== (depois[campo] || ''))

export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!(antes?.empresaId || depois?.empresaId) &&
    (mudouASaida(antes, depois) ||
      VAO_AO_GOVERNO.some(campo => !iguais(antes?.[campo] ?? null, depois?.[campo] ?? null)) ||
      // O vínculo vai atrás da admissão que se muda, e até lá o contrato novo não se deixa escrever.
      (!!antes && !!depois && !!desdeQuandoMudou(antes, depois, 'vinculo'))),
  async executar({ ambiente, id, antes, depois }, { banco }) {
    const { acompanharFicha } = await import('./acompanharFicha')
    await acompanharFicha(banco, ambiente, id, antes, depois)
    if (antes && depois) {
      const { acompanharExcecoes } = await import('./acompanharLotacao')
      await acompanharExcecoes(banco, ambiente, antes, { ...depois, id })
    }
    // Um afastamento que só começava depois da saída já não há, e o que ia além dela pode acabar na véspera.
    if (mudouASaida(antes, depois)) {
      const { acompanharAfastamentos } = await import('../../afastamentos/servidor/acompanharAfastamentos')
      await acompanharAfastamentos(banco, ambiente, id)
    }
    const { tentarDeNovo } = await import('../../servidor/tentarDeNovo')
    if (antes) await tentarDeNovo(banco, ambiente, ['funcionarioId', '==', id])
  },
})
