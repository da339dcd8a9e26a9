/*
 * Lets each visible company have its own payment days, kept as versions that take effect from a
 * given month, and sets the admission cut-off for the salary advance. A card lists the versions
 * and shows the current month's pay date. New versions are made in a window that writes to the
 * same form through mudar, so the card picks them up on the next render.
 */
import { useState } from 'react'
import { competenciaAtual } from '@/beneficios/perfis/perfis'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useEmpresa } from '@/sessao/empresa'
import { CORTE_DE_ADMISSAO_PADRAO } from '../../adiantamento/planoDoAdiantamento'
import { diaDePagamentoDoSalario } from '../diasDePagamento'
import { resumoDoDiaDePagamento } from '../versoesDosDias'
import { BlocoDosParametros } from './BlocoDosParametros'
import { NumeroDoParametro } from './campos'
import { JanelaDosDias } from './JanelaDosDias'
import type { PropsDaAba } from './useRascunhoDosParametros'

function DiasDaEmpresa({ form, mudar, empresa }: PropsDaAba & { empresa: { id: string; nome: string } }) {
  // The window is mounted only while this is true, so each opening builds its fields anew from the
  // form.
  const [mudando, setMudando] = useState(false)
  // Marks where history starts: with May 2027 as the current month, a version from April has no
  // remove button, while one from May or June does.
  const mes = competenciaAtual()
  // A missing entry and an empty list read the same, so removing the last version brings back the
  // note about the legal deadlines. Removal drops the very object clicked and passes only this
  // company's id with what is left.
  const versoes = form.diasDePagamento?.[empresa.id] ?? []
  // Worked out from the form as it is being edited; an empty result hides the note.
  const proximo = diaDePagamentoDoSalario(form, empresa.id, mes)
  return (
    <CartaoDeLinha
      role="group"
      aria-label={empresa.nome}
      titulo={empresa.nome}
      acoes={
        <Botao variante="escritorio" onClick={() => setMudando(true)}>
          Mudar os dias
        </Botao>
      }
    >
      {!versoes.length && <NotaDoFormulario>Nenhum dia escolhido: valem os prazos da lei.</NotaDoFormulario>}
      {versoes.map(versao => (
        <div key={versao.aPartirDe} className="flex items-center justify-between gap-2 text-sm text-slate-700">
          <p className="min-w-0">
            <span className="font-medium text-slate-900 tabular-nums">A partir de {mesBr(versao.aPartirDe)}</span> —{' '}
            {resumoDoDiaDePagamento(versao)}
          </p>
          {versao.aPartirDe >= mes && (
            <BotaoRemover
              onClick={() => mudar({ diasDePagamento: { [empresa.id]: versoes.filter(outra => outra !== versao) } })}
            />
          )}
        </div>
      ))}
      {proximo && (
        <NotaDoFormulario>
          A folha de {mesBr(mes)} sai em {diaBr(proximo)}.
        </NotaDoFormulario>
      )}
      {mudando && <JanelaDosDias form={form} mudar={mudar} empresa={empresa} aoFechar={() => setMudando(false)} />}
    </CartaoDeLinha>
  )
}

/**
 * The cut-off falls back to the constant only when it is null or undefined. Its field stops at 28,
 * the last day that every month has.
 */
export function AbaDosPagamentos({ form, mudar }: PropsDaAba) {
  const { empresasVisiveis } = useEmpresa()
  return (
    <>
      <BlocoDosParametros
        id="dias-de-pagamento"
        titulo="Os dias de cada empresa"
        ajuda="Cada mudança vale de um mês em diante; os que já passaram ficam com os dias que tinham."
      >
        {!empresasVisiveis.length && (
          <NotaDoFormulario>
            Cadastre a empresa em Administração → Empresas para escolher os dias dela.
          </NotaDoFormulario>
        )}
        {empresasVisiveis.map(empresa => (
          <DiasDaEmpresa key={empresa.id} form={form} mudar={mudar} empresa={empresa} />
        ))}
      </BlocoDosParametros>
      <BlocoDosParametros
        id="adiantamento"
        titulo="Adiantamento quinzenal"
        ajuda="O percentual é de cada pessoa, na ficha. Quem é admitido depois do dia de corte recebe tudo no salário."
      >
        <GradeDoFormulario>
          <NumeroDoParametro
            rotulo="Dia de corte da admissão"
            valor={form.adiantamento?.corteAdmissao ?? CORTE_DE_ADMISSAO_PADRAO}
            de={1}
            ate={28}
            aoMudar={corteAdmissao => mudar({ adiantamento: { corteAdmissao } })}
          />
        </GradeDoFormulario>
      </BlocoDosParametros>
    </>
  )
}
