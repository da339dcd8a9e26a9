/*
 * Answers a face descriptor and a month with the recognised person's name, timesheet and notices.
 * The caller's role sets how wide the face search is; the match gives an employee id, the id gives
 * the record, and the timesheet is read on behalf of that record. A step that finds nothing throws
 * a message meant for the person at the camera.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { caminhoDaFicha } from '@/cadastro/servidor/fichas'
import type { Funcionario } from '@/cadastro/tipos'
import { TAMANHO_DO_DESCRITOR } from '@/data/rosto/descritor'
import { identificarRosto } from '@/ponto/rosto/servidor/identificarRosto'
import { emNomeDe } from '../../meu/servidor/quemPede'
import type { PontoNoPortal } from '../../ponto/pontoDoMes'
import { parteDoPonto } from '../../ponto/servidor/ponto'

export interface MeuEspelho {
  nome: string
  ponto: PontoNoPortal
  avisos: readonly string[]
}

/**
 * O ponto do mês de quem está diante da câmera: num relógio, de qualquer um que ele conheça; com a conta de uma pessoa,
 * só o dela.
 */
export default funcao({
  entrada: z.object({
    descriptor: z.array(z.number()).length(TAMANHO_DO_DESCRITOR),
    mes: z.string().regex(/^20\d\d-(0[1-9]|1[0-2])$/),
  }),
  // A device passes unless its type is 'eventos'; an employee needs a linked record. The non-null
  // assertions in executar depend on this second condition.
  quem: ({ role, perfil }) =>
    (role === 'Dispositivo' && perfil?.dispositivoTipo !== 'eventos') ||
    (role === 'Colaborador' && !!perfil?.funcionarioId),
  async executar({ descriptor, mes }, contexto): Promise<MeuEspelho> {
    const { orgId: ambiente, role, perfil } = contexto.ator
    // A list with one id limits the comparison to the caller's own face, so a colleague in front
    // of the camera is not matched. For a device it stays undefined, and the search has no such
    // limit.
    const soDela = role === 'Colaborador' ? [perfil!.funcionarioId!] : undefined
    const achado = await identificarRosto(contexto, ambiente, 'biometria', descriptor, soDela)
    if (!achado)
      throw recusa('Não reconheci o seu rosto. Chegue mais perto da luz e tente de novo, ou fale com a supervisão.')
    const ficha = await contexto.banco.ler<Funcionario>(caminhoDaFicha(ambiente, achado.candidate.funcionarioId))
    if (!ficha) throw new ErroDaNuvem('not-found', 'A sua ficha não existe mais. Fale com o RH.')
    const resposta = await parteDoPonto(await emNomeDe(ficha, contexto), mes)
    if (!resposta.ok) throw recusa('O seu ponto não pôde ser lido agora. Tente de novo.')
    return { nome: ficha.nome, ponto: resposta.dados, avisos: resposta.avisos ?? [] }
  },
})
