/*
 * Sets up two supplier firms with their helpers, plays one firm's visit to a night, and checks the
 * entry and exit report afterwards. montarFornecedores has to run first, because mandarFornecedor
 * issues credentials to the people it saved. The visit only schedules arrivals and departures
 * through entre, and those fill the returned sets as they run. conferirFornecedores therefore
 * belongs after the scheduled actions have finished.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { estadas } from '@/eventos/fornecedores/acessos'
import { codigoDaCredencial, textoDoQr } from '@/eventos/fornecedores/codigoDaCredencial'
import type { AcessoDeTerceiro, CredencialDeTerceiro } from '@/eventos/tipos'
import type { Vida } from '../../paraTestes'
import type { Noite } from '../paraTestes'
import type { Porta } from '../porta/paraTestes'

/**
 * The server module appears only as a type, which shapes the call without loading the module here.
 */
const credenciar =
  noServidor<typeof import('@/eventos/fornecedores/servidor/terceirosCredenciar.funcao')>('terceirosCredenciar')

const EMPRESAS = ['som', 'bufe']

export async function montarFornecedores({ casa }: Vida) {
  for (const id of EMPRESAS) {
    await casa.gravar(`terceiros/${id}`, { nome: id, ativo: true, linkToken: id })
    // Ids run from som0 to som5. The visit uses 0 to 4, so fewer than five people per firm would
    // leave it naming people who were not saved.
    for (let i = 0; i < 6; i++) {
      const pessoa = { nome: `Ajudante ${id}${i}`, cpf: '', funcao: 'Montagem', placa: '' }
      await casa.gravar(`terceiros_pessoas/${id}${i}`, { ...pessoa, empresaId: id, empresaNome: id, ativo: true })
    }
  }
}

/** Os que uma empresa manda a esta noite: credenciados de manhã, um deles trocado à tarde, e um que aparece sem credencial. */
export async function mandarFornecedor(
  { casa, sorte, balanco }: Vida,
  noite: Noite,
  porta: Porta,
  entre: (de: number, ate: number, fazer: () => Promise<unknown>) => void,
) {
  const { id: eventoId, de, ate } = noite
  const onde = `${noite.casa.nome}, ${noite.data} às ${de}h`
  const empresa = sorte.um(EMPRESAS)
  // For 'som', som0 comes without a credential, som1 may be cancelled, and som2 to som4 are
  // expected.
  const [semCredencial, cancelado, ...vem] = [0, 1, 2, 3, 4].map(i => `${empresa}${i}`) as [string, string, ...string[]]
  await credenciar({ eventoId, pessoaIds: [cancelado, ...vem], zonas: [] })
  const credenciais = (await casa.ler<CredencialDeTerceiro>('terceiros_credenciais')).filter(
    c => c.eventoId === eventoId,
  )
  const deQuem = (pessoaId: string) => credenciais.find(c => c.pessoaId === pessoaId)
  const cancelada = { acao: 'cancelar' as const, credencialId: deQuem(cancelado)!.id, motivo: 'trocou de empresa' }
  // When the cancellation is not drawn, the person joins vem, which then holds exactly those
  // entitled to enter.
  if (sorte.chance(0.3)) await credenciar(cancelada)
  else vem.push(cancelado)

  /** O telefone já tinha aberto a credencial, e faz o código sozinho. */
  async function qrDe(pessoaId: string) {
    const credencial = deQuem(pessoaId)
    const secreto =
      credencial && (await casa.banco.ler<{ segredo: string }>(`${casa.raiz}/terceiros_segredos/${credencial.id}`))
    // The code is made from the current time, so qrDe is called inside the scheduled arrival and
    // not while planning it.
    const codigo = await codigoDaCredencial(secreto?.segredo, Date.now())
    return codigo ? { eventoId, texto: textoDoQr(credencial!.id, codigo) } : null
  }
  const sairam = new Set<string>()
  const entraram = new Set<string>()
  // The Set keeps a person who was also pushed into vem from arriving twice.
  for (const pessoaId of new Set([semCredencial, cancelado, ...vem])) {
    const peloQr = sorte.chance(0.5)
    entre(de - 3, de, async () => {
      if (noite.desmarcada) return
      const recusa = await porta.passarFornecedor('entrada', pessoaId, peloQr ? await qrDe(pessoaId) : null)
      const podia = vem.includes(pessoaId)
      // Sem rede desde a véspera, o tablet não tem as credenciais de hoje.
      const negada = porta.temRede() ? 'acusacoes' : 'abertas'
      // Entry matching entitlement is right, whether let in or refused. An entitled person refused
      // counts under negada, and someone let in without entitlement is 'erradas'.
      const resposta = podia === !recusa ? 'certas' : podia ? negada : 'erradas'
      balanco.anotar('fornecedores', resposta, `${pessoaId} em ${onde}: ${recusa || 'entrou'}`)
      if (recusa) return
      entraram.add(pessoaId)
      // The remaining 15% get no exit, so the report should show them without ' saiu'.
      if (sorte.chance(0.85))
        entre(ate, ate + 1, async () => {
          const naoSaiu = await porta.passarFornecedor('saida', pessoaId, null)
          balanco.anotar('fornecedores', naoSaiu ? 'acusacoes' : 'certas', `${pessoaId} a sair de ${onde}: ${naoSaiu}`)
          if (!naoSaiu) sairam.add(pessoaId)
        })
    })
  }
  return { eventoId, onde, entraram, sairam }
}

/** O relatório das entradas e saídas diz cada um que esteve lá, uma vez, e quem não se viu sair. */
export async function conferirFornecedores(
  { casa, balanco }: Vida,
  mandados: readonly Awaited<ReturnType<typeof mandarFornecedor>>[],
) {
  const acessos = await casa.ler<AcessoDeTerceiro>('terceiros_acessos')
  const credenciais = await casa.ler<CredencialDeTerceiro>('terceiros_credenciais')
  for (const { eventoId, onde, entraram, sairam } of mandados) {
    const dela = estadas(acessos.filter(a => a.eventoId === eventoId))
    const ditos = dela.map(
      e => `${credenciais.find(c => c.id === e.credencialId)!.pessoaId}${e.saidaEm ? ' saiu' : ''}`,
    )
    const foram = [...entraram].map(id => `${id}${sairam.has(id) ? ' saiu' : ''}`)
    // Both lists are sorted so that order does not matter, but repeats do: som2 listed twice in
    // the report fails against a single "som2 saiu".
    const certa = ditos.sort().join() === foram.sort().join()
    balanco.anotar('relatório dos fornecedores', certa ? 'certas' : 'erradas', `${onde}: ${ditos} por ${foram}`)
  }
}
