/*
 * Sends the invitation to a night by e-mail to the people in its team who have an address on
 * record. It checks that the event is within the caller's reach and still open, reads the place,
 * layout, settings, templates and people in parallel, prepares the values common to everybody,
 * then fills in and sends one letter per person. A letter reported as not sent goes into the
 * result and doesn't stop the others. The code here doesn't mark anybody in the event as invited.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import { naoConfigurado } from '@nuvem/servidor/ajustes'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { enviarAviso, motivoPorExtenso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { umId } from '@/data/servidor/umId'
import { primeiroNome } from '@/data/texto/basico'
import { atorPode } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { comPadroes } from '@/shell/identidade/identidade'
import { type BibliotecasDosEventos, emailEmUso } from '../../ajustes/bibliotecas'
import { cuidaDaAgenda } from '../../direitos'
import { caminhoDoConvite } from '../../noite/mensagens'
import { preencherTexto } from '../../textos/preencherTexto'
import type { Evento, EventosConfig, LocalDeEvento } from '../../tipos'

/** Ao mesmo tempo; as contas de e-mail recusam quem manda tudo de uma vez. */
const DE_CADA_VEZ = 4

/**
 * Ten in the team, eight with an address and one failure give `enviados` 7, `semEmail` 2 and one
 * line in `falhas`.
 */
export interface ConvitesEnviados {
  enviados: number
  semEmail: number
  /** "Nome: motivo". */
  falhas: string[]
}

export default funcao({
  entrada: z.object({
    eventoId: umId,
    /** Uma por clique: repetida a chamada, ninguém recebe outra carta. */
    chave: z.string().max(100),
  }),
  quem: ator => cuidaDaAgenda(ator) && atorPode(ator, 'editar'),
  async executar({ eventoId, chave }, meios): Promise<ConvitesEnviados> {
    const { banco, ator, ajustes } = meios
    const { enderecoPublico } = ajustes
    if (!enderecoPublico) throw naoConfigurado('O endereço público do sistema', 'ENDERECO_PUBLICO')
    const raiz = `orgs/${ator.orgId}`
    const evento = await banco.ler<Evento>(`${raiz}/eventos/${eventoId}`)
    // An event out of the caller's reach gets the same answer as one that doesn't exist, so the
    // reply doesn't reveal it.
    if (!evento || !estaAoAlcance('eventos', ator, { id: eventoId, dados: { ...evento } }))
      throw recusa('Este evento não existe mais.')
    if (evento.status === 'Cancelado' || evento.encerradoEm) throw recusa('Este evento não recebe mais convites.')
    const ids = evento.escalados.map(e => e.prestadorId)
    const [local, layout, ajustesDosEventos, bibliotecas, prestadores] = await Promise.all([
      banco.ler<LocalDeEvento>(`${raiz}/eventos_locais/${evento.localId}`),
      banco.ler(`${raiz}/config/layout`),
      banco.ler<EventosConfig>(`${raiz}/config/eventos`),
      banco.ler<BibliotecasDosEventos>(`${raiz}/config/eventos_modelos`),
      ids.length ? banco.buscar<Prestador>(`${raiz}/prestadores`, { filtros: [[CAMPO_ID, 'in', ids]] }) : [],
    ])
    const pessoas = mapaPorId(prestadores)
    // From here on each person in `comEmail` has a record and an address, which is what the `!`
    // marks in `convidar` rely on.
    const comEmail = evento.escalados.filter(e => pessoas.get(e.prestadorId)?.email?.trim())
    if (!comEmail.length)
      throw recusa('Ninguém da escala tem e-mail no cadastro — o convite continua indo pelo WhatsApp.')

    const modelo = emailEmUso(bibliotecas, 'conviteEvento')
    const { horaInicio, horaFim, horaChegada, conviteToken } = evento
    // `filter(Boolean)` keeps a missing part from leaving its separator behind: with only
    // `horaInicio` '20:00', `horario` is '20:00' and not '20:00 às '.
    const daNoite = {
      empresa: comPadroes(layout).nomeExibicao,
      evento: [evento.localNome, evento.nome].filter(Boolean).join(' · '),
      descricao: evento.descricaoConvite,
      data: diaBr(evento.data),
      horario: [horaInicio, horaFim].filter(Boolean).join(' às '),
      apresentacao: horaChegada,
      endereco: local?.endereco,
      link: conviteToken ? `${enderecoPublico}${caminhoDoConvite(ator.orgId, eventoId, conviteToken)}` : '',
    }
    const falhas: string[] = []
    async function convidar({ prestadorId, nome }: Evento['escalados'][number]) {
      const variaveis = { ...daNoite, nome: primeiroNome(nome) || nome }
      // Body and farewell stay apart until the end so that the link can be put between them when
      // neither contains it.
      const partes = [modelo.corpo, modelo.despedida].map(texto => preencherTexto(texto, variaveis))
      // Sem o link não há como responder, diga o modelo o que disser.
      if (daNoite.link && !partes.join().includes(daNoite.link))
        partes.splice(1, 0, `Responda por aqui:\n${daNoite.link}`)
      // `chave` combines event, person and click: repeating the same click gives the same key for
      // a person, while a new click gives a new one and can send again.
      const desfecho = await enviarAviso(meios, {
        ambiente: ator.orgId,
        aviso: 'eventos.convite',
        chave: `convite:${eventoId}:${prestadorId}:${chave}`,
        motivo: `conviteEvento:${eventoId}`,
        origem: { colecao: 'eventos', id: eventoId },
        empresaId: ajustesDosEventos?.empresaEmissoraId,
        para: pessoas.get(prestadorId)!.email!,
        carta: { assunto: preencherTexto(modelo.assunto, variaveis), texto: partes.filter(Boolean).join('\n\n') },
      })
      if (!desfecho.ok) falhas.push(`${nome}: ${motivoPorExtenso(desfecho.motivo) || 'não saiu'}`)
    }
    // Nine people go out as 4, 4 and 1, each group waiting for the one before.
    for (let i = 0; i < comEmail.length; i += DE_CADA_VEZ)
      await Promise.all(comEmail.slice(i, i + DE_CADA_VEZ).map(convidar))
    return {
      enviados: comEmail.length - falhas.length,
      semEmail: evento.escalados.length - comEmail.length,
      falhas,
    }
  },
})
