import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { lancarEscalaZerada } from '@/afastamentos/inss/lancarEscalaZerada'
import { comprasDoMes } from '@/beneficios/pedidos/compraDaPessoa'
import { lerBaseDoPedido } from '@/beneficios/pedidos/servidor/lerBaseDoPedido'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { ligarAmbiente } from '@/sessao/ambiente'
import { linhaDaConferencia, somarLinhasDaConferencia } from '../totaisDoMes'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

const gravar = (caminho: string, dados: object) => banco.semGatilhos().gravar(`${RAIZ}/${caminho}`, dados)
const perguntou = () => Promise.reject(new Error('perguntou'))

async function mesDe(competencia: string) {
  const [contexto, base] = [
    await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId: 'e1', hoje: '2026-12-20' }),
    await lerBaseDoPedido(banco, AMBIENTE_DE_TESTE, competencia),
  ]
  const { pessoas } = await calcularMes(contexto)
  const [compra] = comprasDoMes(base, competencia, 'VT')
  const guia = somarLinhasDaConferencia(pessoas.map(({ func, r }) => linhaDaConferencia({ funcionarioId: func.id, r })))
  return {
    salario: pessoas[0]?.r.salarioBase,
    voltaNaGuia: guia.salarioMaternidade,
    descontoDoVale: pessoas[0]?.r.descontoVT,
    vales: compra?.dias,
  }
}

test('quem não tem posto também sai de licença: os dias voltam na guia, e não se lhe compra vale', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar('config/dp', { perfis: [{ id: 'casa', nome: 'Escritório', diasMes: 22, vtValorDiaCentavos: 10_00 }] })
  await gravar('funcionarios/ana', {
    nome: 'Ana',
    cargo: 'Assistente',
    status: 'Ativo',
    empresaId: 'e1',
    admissao: '2024-01-10',
    salarioCentavos: 3000_00,
    usaVT: true,
    perfilBeneficioId: 'casa',
  })
  const semLicenca = { salario: 3000_00, voltaNaGuia: 0, descontoDoVale: 180_00, vales: 22 }
  expect(await mesDe('2026-09')).toEqual(semLicenca)

  await entrarNoTeste(servidor, 'RH')
  const pedido = { inicio: '2026-08-10', fim: '2026-12-07', motivo: 'maternidade' }
  const licenca = { acao: 'zerar' as const, loteId: 'l1', funcionarioIds: ['ana'], pedido }
  expect(await lancarEscalaZerada(licenca, perguntou)).toMatchObject({ entraram: 1, pulados: [] })
  expect(await mesDe('2026-09')).toEqual({ ...semLicenca, voltaNaGuia: 3000_00, descontoDoVale: 0, vales: 0 })

  await lancarEscalaZerada({ acao: 'cancelar', periodoId: 'l1_ana', motivo: 'pessoa errada' }, perguntou)
  expect(await mesDe('2026-09')).toEqual(semLicenca)
})
