// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { calcularMes } from '../calculo/calcularMes'
import { lerMesDaFolha } from '../calculo/servidor/mesDaFolha'
import { corpoDoFechamento, linhaAFechar, planoDoFechamento } from '../fechamento/planoDoFechamento'
import { FOLHA_COM_LINHAS } from '../folhaFechada'
import type { Previa } from '../previa/tipos'
import { CorrigirSemReabrir } from './CorrigirSemReabrir'

const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const gravar = (caminho: string, dados: object) =>
  banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const lerMaio = () =>
  lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia: '2026-05', empresaId: 'e1', hoje: '2026-06-20' })

test('"Todas" não leva quem tem algo lançado à mão para o mesmo mês: essa marca-se à parte', async () => {
  await entrarNoTeste(servidor, 'RH')
  await gravar('empresas/e1', { nome: 'Alfa' })
  const contrato = { status: 'Ativo', empresaId: 'e1', admissao: '2024-01-10', salarioCentavos: 3000_00 }
  for (const nome of ['Ana', 'Bia', 'Caio']) await gravar(`funcionarios/${nome}`, { nome, ...contrato })
  const plano = planoDoFechamento(await lerMaio())
  const linhas = (await calcularMes(plano.contexto)).pessoas.map(pessoa => linhaAFechar(plano, pessoa))
  const corpo = corpoDoFechamento(plano, linhas, { por: 'DP', em: '2026-06-02T12:00:00.000Z' })
  await banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, plano.id, corpo))

  for (const funcionarioId of ['Ana', 'Bia', 'Caio'])
    await gravar(`ocorrencias/${funcionarioId}`, { funcionarioId, data: '2026-05-12', status: 'Falta' })
  await gravar('lancamentos_previa/caio', {
    funcionarioId: 'Caio',
    natureza: 'faltasAnteriores',
    valorCentavos: 100_00,
    referencia: '2026-05',
    competencia: '2026-06',
    origem: 'avulso',
    situacao: 'ativo',
  })
  const contexto = await lerMaio()
  const [fechada] = contexto.fechadasDoMes
  const previa = { ...(await calcularMes(contexto)), contexto, fechada, empresaId: 'e1', empresas: [] }
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <CorrigirSemReabrir previa={previa as unknown as Previa} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  fireEvent.click(await screen.findByLabelText('Todas as 2 com valor a acertar e nada lançado à mão'))
  const marcadas = ['Ana', 'Bia', 'Caio'].map(nome => screen.getByRole<HTMLInputElement>('checkbox', { name: nome }))
  expect(marcadas.map(({ checked }) => checked)).toEqual([true, true, false])
  fireEvent.click(marcadas[2]!)
  expect(marcadas.map(({ checked }) => checked)).toEqual([true, true, true])
})
