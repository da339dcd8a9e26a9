import { assentar } from '@ferramentas/percursos/assentar'
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'

percurso.use({ agora: '2026-11-30 10:00' })

/** Quantos bateram e quantos se esperam, como cada tela o escreve: "95/140", ou "95" e "de 140 esperados". */
async function presencaEm(pagina: Page, lugar: string): Promise<number[]> {
  const texto = (await pagina.locator(lugar).first().textContent()) ?? ''
  return (/(\d+)de (\d+) esperados/.exec(texto) ?? /(\d+)\/(\d+)/.exec(texto) ?? []).slice(1).map(Number)
}

percurso('a tela inicial, a parede e a presença em tempo real dão os mesmos números', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const lotar = async (id: string, nome: string, horaEntrada: string, horaSaida: string) => {
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, {
      nome,
      empresaId: SERVICOS,
      status: 'Ativo',
      admissao: '2020-01-01',
    })
    await banco.gravar(`${RAIZ}/escalas/${id}`, {
      funcionarioId: id,
      postoId: 'posto-08',
      status: 'Ativo',
      tipoJornada: '7x0',
      horaEntrada,
      horaSaida,
    })
  }
  await lotar('zilda', 'Zilda Prates', '09:00', '18:00')
  const inicio = await abrir('admin', '/app/dashboard')
  const aoVivo = await abrir('admin', '/app/ponto-tempo-real')
  const parede = await abrir('painel', '/tv/operacao')
  const lugares = () =>
    Promise.all([
      presencaEm(inicio, '[data-bloco="presenca-agora"]'),
      presencaEm(aoVivo, 'main'),
      presencaEm(parede, '[data-bloco="presenca-agora"]'),
    ])
  const emTodos = async (numeros: readonly number[]) => expect.poll(lugares).toEqual([numeros, numeros, numeros])

  await expect.poll(() => presencaEm(aoVivo, 'main')).toHaveLength(2)
  await assentar(aoVivo)
  const [bateram, esperados] = (await presencaEm(aoVivo, 'main')) as [number, number]
  await emTodos([bateram, esperados])
  await banco.gravar(`${RAIZ}/pontos/zilda`, {
    funcionarioId: 'zilda',
    tipo: 'Entrada',
    data: '2026-11-30T12:58:00.000Z',
  })
  await lotar('da-tarde', 'Otília Prates', '14:00', '22:00')
  await emTodos([bateram + 1, esperados])

  const empresa = (await banco.ler<{ nome: string }>(`${RAIZ}/empresas/${SERVICOS}`))!.nome
  for (const pagina of [inicio, aoVivo]) {
    await pagina.getByRole('button', { name: /^Empresa:/ }).click()
    await pagina.getByRole('menuitemradio', { name: empresa }).click()
  }
  await navegar(parede, '/tv/limpeza')
  await expect.poll(async () => (await presencaEm(aoVivo, 'main'))[1]).toBeLessThan(esperados)
  await assentar(aoVivo)
  await emTodos(await presencaEm(aoVivo, 'main'))
})
