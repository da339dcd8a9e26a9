/*
 * Turns what is known about one client into the list of steps still open before it can use the
 * system. The facts, the rollout summary, the WhatsApp state and the current instant all come in
 * as arguments, so nothing is read or kept here. Small helpers choose the wording or build a whole
 * item, and checklistDoCliente puts the results together in a fixed order. The done flag has three
 * states throughout: true, false, and null for a reading that failed, which must not be shown as
 * missing or as ready.
 */
import { diaBr } from '@/data/calendario/textos'
import type { ResumoDaImplantacao } from '../implantacao/colecoes'
import { resumoDaImplantacao } from '../implantacao/resumo'

/** O que se sabe de um cliente; cada um é nulo quando não se conseguiu ler. */
export interface FatosDoCliente {
  /** Nenhum administrador tem conta. */
  adminSemConta: boolean | null
  /** O último acesso de um administrador; vazio quando nenhum entrou ainda. */
  adminEntrouEm: string | null
  empresas: number | null
  empresasSemCnpj: number | null
  temMarca: boolean | null
  usuarios: number | null
}

export interface ItemDoChecklistDoCliente {
  chave: 'entrou' | 'empresa' | 'marca' | 'implantacao' | 'equipe' | 'whatsapp'
  titulo: string
  detalhe: string
  /** Nulo quando não se sabe. */
  feito: boolean | null
  quem: 'Cliente' | 'Tarvo'
  acao: string
  alvo: 'convite' | 'entrar' | 'implantacao' | 'whatsapp'
}

/** Uma leitura que falhou não quer dizer que falte, nem que esteja pronto. */
const NAO_SE_SABE = 'Não deu para saber agora.'

/**
 * Spread into items that are solved inside the client's environment. The const assertion keeps the
 * literal types, without which the values would widen to string and no longer fit the unions of
 * the item.
 */
const DO_CLIENTE = { quem: 'Cliente', acao: 'Entrar no ambiente', alvo: 'entrar' } as const

function primeiroAcesso(fatos: FatosDoCliente | null): ItemDoChecklistDoCliente {
  const item = { chave: 'entrou', titulo: 'Primeiro acesso' } as const
  // Only true enters here; false and null go on to the last access. It comes first because it
  // changes the action: with no account, the button enters the environment instead of sending the
  // access.
  if (fatos?.adminSemConta)
    return {
      ...item,
      ...DO_CLIENTE,
      detalhe: 'Nenhum administrador com conta. Entre no ambiente e crie um.',
      feito: false,
    }
  // Three cases must stay apart: null gives an unknown flag, an empty string gives false, and a
  // date gives true. A plain truthiness test would merge the first two.
  const entrouEm = fatos?.adminEntrouEm ?? null
  return {
    ...item,
    detalhe:
      entrouEm === null
        ? NAO_SE_SABE
        : entrouEm
          ? `Último acesso em ${diaBr(entrouEm)}.`
          : 'Ainda não entrou no sistema.',
    feito: entrouEm === null ? null : entrouEm !== '',
    quem: 'Cliente',
    acao: 'Mandar o acesso',
    alvo: 'convite',
  }
}

function detalheDasEmpresas({ empresas, empresasSemCnpj }: Pick<FatosDoCliente, 'empresas' | 'empresasSemCnpj'>) {
  if (empresas === null) return NAO_SE_SABE
  // Zero has to be caught before the CNPJ count: with no company, that count is 0 too and would
  // read as ready.
  if (empresas === 0) return 'Nenhuma empresa cadastrada ainda.'
  return empresasSemCnpj
    ? `${empresasSemCnpj} ${empresasSemCnpj === 1 ? 'empresa sem CNPJ' : 'empresas sem CNPJ'}: não entra em nota, folha nem eSocial.`
    : 'Pronta para os documentos.'
}

function detalheDaEquipe(usuarios: number | null): string {
  if (usuarios === null) return 'Não deu para contar agora.'
  // The limit matches the done flag in checklistDoCliente: 1 user is still only the administrator,
  // 2 complete the item.
  return usuarios <= 1 ? 'Só o administrador até agora.' : `${usuarios} pessoas com acesso.`
}

function implantacao(resumo: ResumoDaImplantacao | null, agora: string): ItemDoChecklistDoCliente {
  const item = { chave: 'implantacao', titulo: 'Implantação', alvo: 'implantacao' } as const
  // Here null counts as not created, so the item is false and not unknown, unlike the facts.
  if (!resumo)
    return {
      ...item,
      detalhe: 'Os links para o cliente preencher ainda não foram criados.',
      feito: false,
      quem: 'Tarvo',
      acao: 'Iniciar',
    }
  const { situacao, pctGeral } = resumoDaImplantacao(resumo, agora)
  const respondido = `${pctGeral}% respondido${situacao === 'parada' ? ', parada há 3 dias úteis ou mais' : ''}.`
  // The keys decide which situations count as finished: both the text and the done flag test
  // against them, so adding a key also marks the item as done.
  const acabou = { concluida: 'As cinco áreas foram conferidas.', encerrada: 'Encerrada.' }
  return {
    ...item,
    detalhe: situacao in acabou ? acabou[situacao as keyof typeof acabou] : respondido,
    feito: situacao in acabou,
    quem: 'Cliente',
    acao: 'Ver a implantação',
  }
}

/** O que falta para um cliente usar o sistema, e quem o faz. Sem saber do WhatsApp, esse item não aparece. */
export function checklistDoCliente(
  fatos: FatosDoCliente | null,
  daImplantacao: ResumoDaImplantacao | null,
  whatsappConectado: boolean | null,
  agora: string,
): ItemDoChecklistDoCliente[] {
  // Null facts become an empty object, and the defaults fill in null. A field already null stays
  // so.
  const { empresas = null, empresasSemCnpj = null, temMarca = null, usuarios = null } = fatos ?? {}
  const itens: ItemDoChecklistDoCliente[] = [
    primeiroAcesso(fatos),
    {
      chave: 'empresa',
      titulo: 'Empresa com CNPJ',
      ...DO_CLIENTE,
      detalhe: detalheDasEmpresas({ empresas, empresasSemCnpj }),
      feito: empresas === null ? null : empresas > 0 && !empresasSemCnpj,
    },
    {
      chave: 'marca',
      titulo: 'Logo',
      ...DO_CLIENTE,
      detalhe:
        temMarca === null
          ? NAO_SE_SABE
          : temMarca
            ? 'Aparece no menu e nos documentos.'
            : 'O sistema dele está sem a logo.',
      feito: temMarca,
    },
    implantacao(daImplantacao, agora),
    {
      chave: 'equipe',
      titulo: 'Equipe com acesso',
      ...DO_CLIENTE,
      detalhe: detalheDaEquipe(usuarios),
      feito: usuarios === null ? null : usuarios > 1,
    },
  ]
  // False still shows the item, as optional.
  if (whatsappConectado !== null)
    itens.push({
      chave: 'whatsapp',
      titulo: 'WhatsApp',
      detalhe: whatsappConectado ? 'Conectado.' : 'Opcional. Conecte se ele contratou.',
      feito: whatsappConectado,
      quem: 'Tarvo',
      acao: 'Conectar',
      alvo: 'whatsapp',
    })
  return itens
}
