import { CELULAR, percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect } from '@playwright/test'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { CredencialDeTerceiro, Terceiro } from '../tipos'
import { codigoDaCredencial, textoDoQr } from './codigoDaCredencial'
import type { SegredoDaCredencial } from './servidor/terceirosCredenciar.funcao'

percurso(
  'o fornecedor põe alguém na equipe, a credencial muda o código a cada 30 segundos e, cancelada, não abre mais',
  async ({ abrir, servidor, nuvemDe, irPara }) => {
    const { banco } = servidor.meios
    const [empresa] = (await banco.buscar(`${RAIZ}/terceiros`)) as Terceiro[]
    const responsavel = await abrir('ninguem', `/equipe-do-fornecedor/demonstracao/${empresa!.linkToken}`, CELULAR)
    await responsavel.getByLabel(/^Nome completo/).fill('Davi Prado')
    await responsavel.getByLabel(/^CPF/).fill('529.982.247-25')
    await responsavel.getByLabel(/^Função no evento/).fill('Iluminador')
    await responsavel.getByRole('button', { name: 'Pôr na equipe' }).click()
    await expect(responsavel.getByText('Davi está na sua equipe.')).toBeVisible()

    const escritorio = await abrir('operacoes', '/app/eventos-fornecedores?vista=credenciais')
    await escritorio.getByText('Davi Prado', { exact: true }).click()
    await escritorio.getByRole('button', { name: 'Credenciar 1' }).click()
    await expect(escritorio.getByText('1 credencial(is) feita(s).')).toBeVisible()
    const [credencial] = (await banco.buscar(`${RAIZ}/terceiros_credenciais`, {
      filtros: [['pessoaNome', '==', 'Davi Prado']],
    })) as CredencialDeTerceiro[]
    const { id, eventoId } = credencial!
    const secreto = (await banco.ler(`${RAIZ}/terceiros_segredos/${id}`)) as SegredoDaCredencial

    const celular = await abrir('ninguem', `/credencial/demonstracao/${id}/${secreto.token}`, CELULAR)
    const codigo = celular.getByText(/^\d{6}$/)
    const primeiro = await codigo.innerText()
    // A noite passa da meia-noite, e o escritório continua a ver a dela.
    await irPara(`${somarDias(diaNoFuso(servidor.agora()), 1)} 00:10`)
    await expect(codigo).not.toHaveText(primeiro)

    const passar = noServidor<typeof import('./servidor/registrarAcessoDeTerceiro.funcao')>(
      'registrarAcessoDeTerceiro',
      { nuvem: await nuvemDe('operacoes') },
    )
    const entrar = async () => {
      const agora = (await codigoDaCredencial(secreto.segredo, servidor.agora()))!
      return passar({ eventoId, tipo: 'entrada', como: { qr: textoDoQr(id, agora) } })
    }
    expect(await entrar()).toMatchObject({ pessoaNome: 'Davi Prado', tipo: 'entrada' })

    await escritorio.getByRole('button', { name: 'Cancelar a credencial de Davi Prado' }).click()
    await escritorio.getByLabel(/^Motivo do cancelamento/).fill('Trocou de empresa')
    await escritorio.getByRole('dialog').getByRole('button', { name: 'Cancelar a credencial' }).click()
    await expect(escritorio.getByText('Credencial cancelada — o QR deixa de valer na hora.')).toBeVisible()
    await celular.reload()
    await expect(celular.getByText('Esta credencial foi cancelada: Trocou de empresa.')).toBeVisible()
    await expect(codigo).toBeHidden()
    await expect(entrar()).rejects.toThrow('não vale mais')
  },
)
