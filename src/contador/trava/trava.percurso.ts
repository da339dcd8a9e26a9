/*
 * Walks an admin through the fiscal settings page to show that accepting a divergence locks its
 * field again while the rest of the form still saves. The stored record is read before the edits,
 * so the last check has something to compare against.
 */
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'
import { EMPRESA_DO_CONTADOR } from '../convidar/demonstracao/contadores'
import { DIVERGENCIAS } from '../valores/tipos'

percurso('aceita a divergência, a trava volta e a equipe segue salvando o que é dela', async ({ abrir, servidor }) => {
  const { banco } = servidor.meios
  const admin = await abrir('admin', '/app/configuracao-fiscal')
  const empresa = `${RAIZ}/empresas/${EMPRESA_DO_CONTADOR}`
  const { nome, fiscal } = (await banco.ler(empresa)) as unknown as { nome: string; fiscal: object }
  const cartao = admin.getByRole('region', { name: nome })
  const inscricao = cartao.getByLabel('Inscrição municipal')
  // Typed while the field is still open, so the form holds an unsaved change when the lock comes
  // back.
  await inscricao.fill('999')
  await cartao.getByLabel('Série da DPS').fill('7')

  const [divergencia] = await banco.buscar(`${RAIZ}/${DIVERGENCIAS}`, { filtros: [['origem', '==', 'religada']] })
  await banco.atualizar(`${RAIZ}/${DIVERGENCIAS}/${divergencia!.id}`, { situacao: 'aceita' })
  await expect(inscricao).toBeDisabled()
  await expect(inscricao).toHaveAccessibleDescription(/Ajustado só neste documento/)

  await cartao.getByRole('button', { name: 'Salvar dados fiscais' }).click()
  await expect(admin.getByText('o campo "Inscrição municipal" é do contador e não foi mudado')).toBeVisible()
  // What was stored before plus series 7 is expected, not the typed 999; polling gives the save
  // time to land.
  await expect.poll(() => banco.ler(empresa)).toMatchObject({ fiscal: { ...fiscal, serieDps: '7' } })
})
