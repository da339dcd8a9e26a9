/*
 * Walks through the forms of the app in a browser and checks how each behaves when opened and when
 * submitted with its required fields empty. The table gives the route, the two button names and
 * the expected labels; one loop runs the same steps on each row. All rows share one admin page, so
 * each pass has to close its dialog before the next begins. The order inside a pass matters too:
 * focus is checked before any key is pressed, and the marks only after the save button is clicked.
 */
import { navegar } from '@ferramentas/percursos/gestos'
import { percurso } from '@ferramentas/percursos/percurso'
import { expect } from '@playwright/test'

/** A tela, o botão que abre o formulário, o que o salva, e os campos que não podem ficar vazios, de cima para baixo. */
const FORMULARIOS = [
  ['/app/usuarios', 'Nova pessoa', 'Criar acesso', ['Nome', 'Usuário', 'Senha provisória']],
  ['/app/empresas', 'Nova empresa', 'Cadastrar empresa', ['CNPJ', 'Razão social']],
  ['/app/postos', 'Novo posto', 'Criar posto', ['Nome do posto', 'Cliente']],
  ['/app/contas-bancarias', 'Nova conta', 'Salvar', ['Apelido']],
  ['/app/plano-contas?aba=centros', 'Novo centro', 'Salvar', ['Nome']],
  ['/app/compras', 'Nova requisição', 'Salvar a requisição', ['Descrição']],
  ['/app/despesas', 'Nova despesa', 'Lançar', ['Descrição', 'Valor', 'Vencimento']],
  ['/app/faturas', 'Nova fatura', 'Emitir', ['Cliente', 'Empresa que emite', 'Descrição', 'Valor', 'Vencimento']],
  ['/app/tarefas', 'Novo checklist', 'Salvar modelo', ['Nome', 'Acrescentar']],
  ['/app/visitas', 'Nova rota', 'Salvar rota', ['Supervisor', 'Acrescentar posto']],
  ['/app/rondas', 'Nova ronda', 'Salvar ronda', ['Nome', 'Checkpoints']],
  ['/app/escoltas', 'Nova missão', 'Salvar missão', ['Cliente']],
  ['/app/freelancers', 'Novo freelancer', 'Salvar', ['Nome', 'CPF']],
  ['/app/eventos-clientes', 'Novo contratante', 'Salvar', ['Casa ou produtora']],
  ['/app/eventos-locais', 'Nova casa', 'Salvar', ['Nome']],
  ['/app/eventos', 'Novo evento', 'Criar evento', ['Local', 'As vagas deste evento']],
  ['/app/eventos-campo', 'Novo evento', 'Criar o evento', ['Casa', 'Equipe pronta']],
  ['/app/eventos-aparelhos', 'Novo aparelho', 'Criar aparelho', ['Nome', 'Casa']],
  ['/app/eventos-checkin', 'Cadastro rápido', 'Cadastrar', ['Nome', 'CPF']],
  ['/app/prestadores', 'Novo prestador', 'Salvar', ['Nome completo', 'Funções']],
  ['/app/ordens-servico', 'Nova ordem', 'Abrir a ordem', ['Cliente', 'O que será feito', 'Local do serviço']],
  ['/app/sindicatos', 'Nova convenção', 'Salvar', ['Nome', 'Categoria', 'Sindicato dos empregados']],
  ['/app/cadastros-saude', 'Novo profissional', 'Gravar', ['Nome', 'Número']],
  ['/app/frota', 'Novo veículo', 'Cadastrar', ['Placa']],
  ['/app/almoxarifado?aba=itens', 'Novo item', 'Cadastrar', ['Nome']],
  ['/app/assinaturas-contatos', 'Novo contato', 'Salvar', ['Nome', 'E-mail']],
  ['/app/equipamentos', 'Cadastrar bem', 'Cadastrar', ['Tipo']],
  ['/app/almoxarifado?aba=saidas', 'Nova saída', 'Gravar a saída', ['Para quem vai', 'Itens']],
  ['/app/frota?aba=abastecimentos', 'Registrar abastecimento', 'Registrar', ['Carro', 'Litros', 'Valor pago']],
  ['/app/frota?aba=manutencao', 'Nova manutenção', 'Salvar', ['Carro', 'Tipo de manutenção']],
  ['/app/vendas', 'Novo lead', 'Criar lead', ['Nome da empresa']],
  ['/app/planilha-custo', 'Nova planilha', 'Salvar planilha', ['Nome da planilha', 'Empresa que faz a oferta']],
  ['/app/comissoes', 'Nova regra', 'Salvar regra', ['Quem recebe', 'Percentual']],
  ['/app/suporte', 'Novo pedido', 'Enviar pedido', ['Assunto', 'De que se trata', 'O que aconteceu']],
  ['/app/central-comunicacao?aba=remetentes', 'Novo remetente', 'Conectar', ['Endereço', 'Senha']],
  ['/app/crachas?aba=estudio', 'Novo modelo', 'Abrir no estúdio', ['Empresa']],
  ['/app/assinaturas-integracoes', 'Novo endereço', 'Salvar', ['Endereço do seu sistema']],
  ['/app/modelos-documentos', 'Emitir Comunicado interno', 'Emitir', ['Empresa que assina']],
  [
    '/app/frota?aba=multas',
    'Lançar multa',
    'Salvar',
    ['Veículo', 'Auto de infração', 'Dia da infração', 'Indicar o condutor até', 'Valor'],
  ],
] as const

// A single test covers the whole table, so the first form that fails ends the run; the messages
// carry `novo` to tell which one it was.
percurso(
  'um formulário abre no primeiro campo por preencher; salvo vazio, marca cada campo que falta, e leva ao primeiro',
  async ({ abrir }) => {
    const admin = await abrir('admin', '/app')
    for (const [tela, novo, salvar, campos] of FORMULARIOS) {
      await navegar(admin, tela)
      await admin.getByRole('button', { name: novo }).click()
      const janela = admin.getByRole('dialog')
      // Matches only when the focus is on a field inside the dialog's body; focus on a button such
      // as the close one finds nothing, and the next check fails.
      const comFoco = janela.locator('[data-corpo-da-janela] :is(input, textarea, [role=combobox]):focus')
      // An empty `value` shows that the focus went to a field still to be filled, not to one that
      // came with a default.
      await expect(comFoco, `${novo}: o que se digita logo ao abrir`).toHaveJSProperty('value', '')
      await admin.keyboard.press('Enter')
      // On a combobox, Enter may open its list, which would get in the way of the save button.
      // `count()` reads the page at once, without waiting.
      if (await janela.locator('[role=combobox][aria-expanded=true]').count()) await admin.keyboard.press('Escape')
      await expect(janela, `${novo}: um Enter não fecha o que acabou de abrir`).toBeVisible()
      // Names match by substring unless `exact` is set, so `Salvar` could also hit a longer label.
      await janela.getByRole('button', { name: salvar, exact: true }).click()
      const marcados = janela.locator('[data-erro-no-campo]')
      // With an array, each label must be found in a marked field of its own, in the listed order.
      // Extra marked fields do not fail this check, so the table need not name them.
      await expect(marcados).toContainText([...campos])
      await expect(marcados.first().locator('input, [role=combobox]')).toBeFocused()
      // Runs inside the page and returns the text of each field whose alert no control points to.
      // `evaluateAll` does not wait for elements, so it relies on the checks above having seen the
      // marks.
      const calados = marcados.filter({ has: admin.locator('[role=alert]') }).evaluateAll(dosCampos =>
        dosCampos.flatMap(campo => {
          const erro = campo.querySelector('[role=alert]')!
          // `~=` compares whole ids in a space-separated list: `aria-describedby="dica e1"`
          // matches `e1` but not `e`. The search starts at the parent, so the control may also sit
          // beside the marked element.
          return campo.parentElement!.querySelector(`[aria-describedby~="${erro.id}"]`) ? [] : campo.textContent
        }),
      )
      // Comparing with an empty list, rather than a count, prints the offending fields on failure.
      expect(await calados, `${novo}: quem chega ao campo ouve o que lhe falta`).toEqual([])
      // More than one button can answer to this name; the last in the dialog is used.
      await janela.getByRole('button', { name: 'Fechar' }).last().click()
    }
  },
)
