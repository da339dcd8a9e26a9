import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { setItem } from '@/data/gravacao/itens'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { publicarTurnos } from '@/escalas/agenda/gravarTurnos'
import { comOsTurnos, criarQuadro, diasSeguidos, SEM_TURNOS } from '@/escalas/agenda/quadro'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { jornadaParaGravar } from '@/escalas/lotar/conferirLotacao'
import { criarLotacao } from '@/escalas/lotar/gravarLotacao'
import { salvarEdicao } from '@/escalas/lotar/salvarEdicao'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { catalogoDoPainel } from '@/paineis/quadro/catalogo'
import { cobrir, lerVida, trocarPlantao } from '../escalaEPonto'
import type { Vida } from '../paraTestes'
import { CARTOES } from './inicio'
import { DO_ESCRITORIO, type Jornada, type Mundo, type Pessoa, PRIMEIRO } from './mundo'

/* Quem cuida da escala: faz cada coisa no dia em que a sabe, pelas telas. */

const LUGAR = { uf: 'RJ', municipio: 'Rio de Janeiro' }

const jornadaDe = ({ jornada: { tipo, entrada, saida, curta }, base }: Pessoa) => ({
  ...{ tipoJornada: tipo, horaEntrada: entrada, horaSaida: saida, intervaloMin: curta ? 0 : 60 },
  ...(tipo === '12x36' ? { diaBase: base } : { diasFolga: [0, 6] }),
})

const fichaDe = (id: string, cargo: string) => ({
  ...{ nome: id, matricula: id, empresaId: 'e1', cargo, status: 'Ativo' as const, dataNasc: '1990-01-01' },
  ...{ asoValidade: '2027-05-01', vinculo: 'CLT - Prazo Indeterminado', salarioCentavos: 1900_00 },
  ...{ admissao: '2025-06-02', pontoDesde: PRIMEIRO },
  ...(cargo === 'Vigilante' && { cnvNumero: '123456', cnvValidade: '2029-01-01', reciclagemValidade: '2028-01-01' }),
})

export function abrirEscritorio(casa: Vida['casa'], mundo: Mundo) {
  const { banco, raiz, gravar, ler, servidor } = casa
  const postos = mapaPorId(mundo.postos)

  const fichaDaPessoa = ({ id, cargo, jornada, admissao }: Pessoa) => ({
    ...{ ...fichaDe(id, cargo), admissao },
    ...(jornada.tipo === '12x36' && { almocoAutomatico: true }),
  })
  const lotacaoDe = (pessoa: Pessoa) => ({
    ...{ funcionarioId: pessoa.id, funcionarioNome: pessoa.id, status: 'Ativo' as const, ...jornadaDe(pessoa) },
    ...{ postoId: pessoa.postoId, postoNome: postos.get(pessoa.postoId)?.nome ?? '', pontoDesde: PRIMEIRO },
  })

  return {
    /** A empresa como já estava. */
    async abrir() {
      const empresa = { nome: 'Guarda Certa', cnpj: '11222333000181', regimeTributario: 'presumido', ativo: true }
      await gravar('empresas/e1', { ...empresa, ...LUGAR })
      const cargos = [...new Set([...mundo.pessoas.map(um => um.cargo), ...Object.values(DO_ESCRITORIO)])]
      const dosCargos = cargos.map(nome => ({ nome, ativo: true }))
      await gravar('config/dp', { cargos: dosCargos, localPadrao: LUGAR, fechadoAte: '2026-08' })
      await gravar('config/gestor', { operacoes: { ligado: true } })
      await gravar('config/painel', {
        blocos: catalogoDoPainel.map(({ id }) => ({ id, visivel: CARTOES.some(cartao => cartao === id) })),
      })
      const registros: [string, object][] = []
      for (const { id, nome } of mundo.clientes) {
        const contrato = { numero: id, clienteId: id, empresaId: 'e1', status: 'Ativo', vigenciaInicio: '2026-03-01' }
        registros.push([`clientes/${id}`, { nome, status: 'Ativo' }], [`contratos/k${id}`, contrato])
      }
      for (const { id, nome, clienteId, lugares, fechaNoFeriado = false, semRelogio } of mundo.postos) {
        const previstos = lugares.map(({ cargo: funcao, quantidade, tipo: escala, entrada, saida }) => ({
          ...{ funcao, quantidade, escala, horaInicio: entrada, horaFim: saida, horario: `${entrada}–${saida}` },
        }))
        const posto = {
          nome,
          clienteId,
          contratoId: `k${clienteId}`,
          status: 'Ativo',
          ...LUGAR,
          previstos,
          fechaNoFeriado,
        }
        registros.push([`postos/${id}`, posto])
        if (semRelogio) continue
        const relogio = { nome, tipo: 'ponto', clienteId, postoId: id, postosIds: [id], ativo: true }
        const aparelho = { dispositivoTipo: 'ponto', dispositivoPareadoId: `r-${id}`, ultimoAcesso: agoraEmISO() }
        registros.push(
          [`dispositivos/r-${id}`, { ...relogio, aceitaEmpresaToda: true }],
          [`aparelhos/t-${id}`, aparelho],
        )
      }
      for (const pessoa of mundo.pessoas)
        if (pessoa.admissao < PRIMEIRO)
          registros.push(
            [`funcionarios/${pessoa.id}`, fichaDaPessoa(pessoa)],
            [`escalas/${pessoa.id}`, lotacaoDe(pessoa)],
          )
      for (const [id, cargo] of Object.entries(DO_ESCRITORIO))
        registros.push([`funcionarios/${id}`, fichaDe(id, cargo)])
      for (const id of mundo.diaristas) {
        const { salarioCentavos, pontoDesde, ...ficha } = fichaDe(id, 'Porteiro')
        registros.push([`funcionarios/${id}`, { ...ficha, vinculo: 'Freelancer' }])
      }
      for (const alguns of agruparPor([...registros.entries()], ([i]) => Math.floor(i / 80)).values()) {
        const lote = banco.lote()
        for (const [, [caminho, dados]] of alguns) lote.gravar(`${raiz}/${caminho}`, dados)
        await banco.escrever(lote)
      }
      await servidor.gatilhos.esperar()
    },

    /** "Publicar", na Agenda da Escala. */
    async publicarSemana(de: Dia) {
      const dias = diasSeguidos(de, 7)
      const quadro = criarQuadro({
        dias,
        postos: await ler<Posto>('postos'),
        escalas: await ler<Lotacao>('escalas'),
        funcionarios: await ler<Funcionario>('funcionarios_quadro'),
        ferias: await ler<Ferias>('ferias'),
        ocorrencias: await ler<Ausencia>('ocorrencias'),
        config: (await banco.ler<NonNullable<FeriadosDoAmbiente>>(`${raiz}/config/dp`))!,
      })
      const publicados = (await ler<Turno>('turnos')).filter(({ data }) => dias.includes(data))
      const linhas = quadro(comOsTurnos(SEM_TURNOS, publicados))
      await publicarTurnos(
        linhas.flatMap(({ celulas }) => celulas),
        'a semana',
      )
    },

    async admitir(pessoa: Pessoa) {
      await setItem('funcionarios', pessoa.id, fichaDaPessoa(pessoa))
      await criarLotacao(lotacaoDe(pessoa), [])
    },

    marcarFerias: ({ id, ferias }: Pessoa) =>
      gravar(`ferias/${id}`, {
        ...{ funcionarioId: id, funcionarioNome: id, inicio: ferias!.de, fim: ferias!.ate, dias: 30 },
        ...{ status: 'Programada', aquisitivoInicio: '2025-06-02', aquisitivoFim: '2026-06-01' },
      }),

    /** Pediu demissão, e cumpre o aviso até ao fim. */
    async despedir({ id: funcionarioId, ultimoDia: desligamento }: Pessoa) {
      const escolhas = { motivo: 'pedido-demissao', desligamento, avisoTrabalhado: true } as const
      const acerto = await congelarAcerto(banco, funcionarioId, {
        ...escolhas,
        dataDoAviso: somarDias(desligamento!, -30),
      })
      const origem = { ...acerto, congeladoEm: agoraEmISO() }
      await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
        acao: 'confirmarDesligamento',
        funcionarioId,
        origem,
      })
    },

    async transferir({ id, transferida }: Pessoa) {
      const [{ escalas, pessoa }, cadastrados] = [await lerVida(casa, id), await ler<Posto>('postos')]
      const aberta = escalas[0]!
      const { desde: aPartirDe, postoId } = transferida!
      const form = { ...jornadaParaGravar(aberta), diasAjustados: aberta.diasAjustados ?? [], postoId }
      const cadastros = {
        postoDe: (um?: string | null) => mapaPorId(cadastrados).get(um ?? ''),
        pessoaDe: () => pessoa,
      }
      await salvarEdicao({ aberta, form, aPartirDe, hoje: hoje(), cadastros })
    },

    trocar: (idDeA: string, idDeB: string, aDia: Dia, bDia: Dia) => trocarPlantao(casa, [idDeA, idDeB], [aDia, bDia]),

    async lancarAtestado(funcionarioId: string, de: Dia) {
      const form = { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate: somarDias(de, 1) }
      await gravarDias(diasDoLancamento(form, { funcionarioId, grupoId: `${funcionarioId}-${de}` }))
    },

    cobrir: (
      quem: string,
      postoId: string,
      dias: readonly Dia[],
      { entrada, saida }: Jornada,
      noLugarDe: string,
      motivo: 'falta' | 'ferias',
    ) => cobrir(casa, quem, { postoId, dias, entrada, saida }, { noLugarDe, motivo }),
  }
}
